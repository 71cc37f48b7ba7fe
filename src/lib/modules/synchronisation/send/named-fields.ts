import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { getRowBeforeStatement } from '#lib/synchronisation/exchanges/exchange-statements';
import {
  findChangedForeignColumns,
  findForeignColumns,
} from '#lib/synchronisation/exchanges/foreign-columns';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';

/** What leaves of a document, with the names of the fields that it speaks of. */
export async function nameFields(
  { database }: SyncRun,
  row: StoredDocument,
  copy: DocumentRecord,
): Promise<DocumentRecord> {
  const { xxx_table: table, xxx_id } = row;
  const document = { ...copy };
  const foreign = findForeignColumns(table, row);
  if (foreign.length > 0) {
    const [{ rows }] = await database.transaction([getRowBeforeStatement(table, xxx_id)]);
    const before = JSON.parse(String(rows[0]?.row ?? '{}')) as DocumentRecord;
    const changed = findChangedForeignColumns(table, row, before);
    foreign.filter((name) => !changed.includes(name)).forEach((name) => delete document[name]);
  }
  return { ...document, xxx_fields: Object.keys(document).join() };
}
