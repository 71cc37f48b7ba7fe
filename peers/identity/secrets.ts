import { randomBytes } from 'node:crypto';
import type { DatabaseSync } from 'node:sqlite';

/** A key of this installation, made when it is first asked for. */
export function readSecret(database: DatabaseSync, name: string): Uint8Array {
  database
    .prepare('INSERT OR IGNORE INTO secrets (name, content) VALUES (?, ?)')
    .run(name, randomBytes(32));
  const row = database.prepare('SELECT content FROM secrets WHERE name = ?').get(name);
  return row?.['content'] as Uint8Array;
}
