import type { DocumentRecord } from '#lib/documents/document-types';
import { getColumns, getFields } from '#lib/storage/database/table-columns';

// A device that goes back to an older version of the project keeps the columns of the newer one, and some back ends get a
// column later than devices. The back end may then have something newer than what stands here, unless that was typed and
// has never left.

/** The columns of a row that only this device has: another version of the project made them, or the back end has none of them. */
export function findForeignColumns(
  table: string,
  row: DocumentRecord,
  unnamed: readonly string[] = [],
): string[] {
  const columns = getColumns(getFields(table));
  return Object.keys(row).filter((name) => !columns.includes(name) || unnamed.includes(name));
}

export function isChangedSince(before: DocumentRecord, row: DocumentRecord, name: string): boolean {
  return (before[name] ?? null) !== row[name];
}
