/*
 * Checks against real SQLite databases that a failed transaction leaves the connection usable, and
 * that a folder can be claimed once only.
 */
import { expect, it } from 'vitest';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { inTransaction, openDatabase } from './database.ts';
import { claimFolder } from './folder-in-use.ts';

it('says that the disk is full, and takes more once there is room', () => {
  const database = openDatabase(':memory:');
  const store = (bytes: number) =>
    inTransaction(database, () =>
      database.prepare('INSERT INTO device_log (line) VALUES (?)').run('a'.repeat(bytes)),
    );
  const { page_count: pages } = database.prepare('PRAGMA page_count').get()!;
  // One page more than the schema needs is far too little for 100,000 characters, so the insert
  // fails halfway.
  database.exec(`PRAGMA max_page_count = ${Number(pages) + 1}`);
  expect(() => store(100_000)).toThrow('database or disk is full');
  database.exec('PRAGMA max_page_count = 1000');
  // This also shows that the failed transaction has ended, since BEGIN throws inside an open one.
  expect(store(100_000).changes).toBe(1);
});

it('lets one server work in a folder', async () => {
  const folder = await mkdtemp(join(tmpdir(), 'claim-'));
  await claimFolder(folder);
  // Ten milliseconds of patience keep the test short; the default would wait six seconds.
  await expect(claimFolder(folder, 10)).rejects.toThrow('Another server');
  await rm(folder, { recursive: true });
});
