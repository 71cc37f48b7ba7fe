import type { Table } from '#lib/documents/config-document';
import { getKeyName } from './columns.ts';
import { getNames } from './former-names.ts';
import { KeptFile } from './media-files.ts';
import { getFieldName } from './media-values.ts';

/** Parts of requests by their field. */
type KeptParts = Record<string, Record<string, unknown>>;

/** Devices send them beside each document. */
const SETTINGS = ['bucketNameS3', 'path'];

/**
 * What a document keeps until there is a column for it, as JSON text: what a request says of fields that the table does
 * not have, and what was kept before. The request may name fields without a value.
 */
export function keepParts(
  table: Table,
  body: Record<string, unknown>,
  named: ReadonlySet<string>,
  before: unknown,
): string | null {
  const known = new Set([getKeyName(table), ...SETTINGS, ...table.fields.flatMap(getNames)]);
  const kept = JSON.parse(String(before ?? '{}')) as KeptParts;
  for (const field of named) {
    if (known.has(field) || /^xxx_|_localDB$/.test(field)) {
      continue;
    }
    const parts = Object.entries(body).filter(([part]) => getFieldName(part) === field);
    if (parts.length > 0) {
      kept[field] = Object.fromEntries(parts);
    } else if (kept[field] && field in kept[field]) {
      // No file comes for a picture that stays, but an emptied text is gone.
      delete kept[field];
    }
  }
  return Object.keys(kept).length > 0 ? JSON.stringify(kept) : null;
}

/** The kept parts as they came. */
export function readParts(kept: unknown): Record<string, unknown> {
  const parts = Object.entries(JSON.parse(String(kept)) as KeptParts).flatMap(([field, each]) =>
    Object.entries(each).map(([part, value]) => [
      part,
      part === field ? value : Object.assign(Object.create(KeptFile.prototype), value),
    ]),
  );
  return Object.fromEntries(parts) as Record<string, unknown>;
}
