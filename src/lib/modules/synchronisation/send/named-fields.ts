/*
 * Drops from a copy the foreign columns that haven't changed since the earlier row, then lists the
 * remaining names in xxx_fields. The database is read only if there are foreign columns.
 */
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { getRowBeforeStatement } from '#lib/synchronisation/exchanges/exchange-statements';
import { findForeignColumns, isChangedSince } from '#lib/synchronisation/exchanges/foreign-columns';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';

/** What leaves of a document, with the names of the fields that it speaks of. */
export async function nameFields(
  { database, unnamedFields }: SyncRun,
  row: StoredDocument,
  copy: DocumentRecord,
): Promise<DocumentRecord> {
  const { xxx_table: table, xxx_id } = row;
  const document = { ...copy };
  const foreign = findForeignColumns(table, row, unnamedFields.get(table));
  if (foreign.length > 0) {
    const [{ rows }] = await database.transaction([getRowBeforeStatement(table, xxx_id)]);
    // Without an earlier row, the comparison is made with an empty document.
    const before = JSON.parse(String(rows[0]?.row ?? '{}')) as DocumentRecord;
    foreign
      .filter((name) => !isChangedSince(before, row, name))
      .forEach((name) => delete document[name]);
  }
  // Listed after the removal: of a and b with b dropped, xxx_fields is 'a'.
  return { ...document, xxx_fields: Object.keys(document).join() };
}
