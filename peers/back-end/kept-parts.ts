import type { Table } from '#lib/documents/config-document';
import { getKeyName } from './columns.ts';
import { getNames } from './former-names.ts';
import { KeptFile } from './media-files.ts';
import { getFieldName } from './media-values.ts';

/** Parts of requests by their field. */
type KeptParts = Record<string, Record<string, unknown>>;

/** Devices send them beside each document. */
const SETTINGS = ['bucketNameS3', 'path'];

/** What only means something to the sending device. */
const LOCAL = /^xxx_|_localDB$/;

/**
 * What a document keeps until there is a column for it, as JSON text: what a request says of fields that the table does
 * not have, and what was kept before.
 */
export function keepParts(
  table: Table,
  body: Record<string, unknown>,
  before: unknown,
): string | null {
  const known = new Set([getKeyName(table), ...SETTINGS, ...table.fields.flatMap(getNames)]);
  const kept = JSON.parse(String(before ?? '{}')) as KeptParts;
  // What is empty may never have come to the sender.
  const sent = new Set(Object.keys(body).map(getFieldName));
  for (const field of [...sent].filter((name) => !known.has(name) && !LOCAL.test(name))) {
    // The newest stands last.
    delete kept[field];
    kept[field] = Object.fromEntries(
      Object.entries(body).filter(([part]) => getFieldName(part) === field),
    );
  }
  return Object.keys(kept).length > 0 ? JSON.stringify(kept) : null;
}

/** The kept parts of each field as they came, the newest last. */
export function readParts(kept: unknown): Record<string, unknown>[] {
  return Object.entries(JSON.parse(String(kept)) as KeptParts).map(([field, parts]) => {
    const entries = Object.entries(parts).map(([part, value]) => [
      part,
      part === field ? value : Object.assign(Object.create(KeptFile.prototype), value),
    ]);
    return Object.fromEntries(entries) as Record<string, unknown>;
  });
}
