import type { DocumentRecord } from '#lib/documents/document-types';
import { getColumns, getFields } from '#lib/storage/database/table-columns';

// A device that goes back to an older version of the project keeps the columns of the newer one. The back end may have
// something newer than what stands there, unless that was typed under the newer version and has never left.

/** The columns of a row that only another version of the project has, and that were changed since an earlier version of the row. */
export function findChangedForeignColumns(
  table: string,
  row: DocumentRecord,
  before: DocumentRecord,
): string[] {
  return findForeignColumns(table, row).filter((name) => (before[name] ?? null) !== row[name]);
}

export function findForeignColumns(table: string, row: DocumentRecord): string[] {
  const columns = getColumns(getFields(table));
  return Object.keys(row).filter((name) => !columns.includes(name));
}

/** What the back end has of a document, in which only those of the foreign columns differ from the row that were changed there. */
export function withForeignColumns(
  there: DocumentRecord,
  row: DocumentRecord,
  table: string,
  changed: readonly string[],
): DocumentRecord {
  const values = findForeignColumns(table, row).map((name) => [
    name,
    changed.includes(name) ? (there[name] ?? null) : row[name],
  ]);
  return { ...there, ...Object.fromEntries(values) };
}
