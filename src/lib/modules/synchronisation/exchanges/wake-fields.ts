import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { sqlName } from '#lib/storage/database/table-columns';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlStatement } from '#platform';
import { isSameField } from './document-values';
import type { LocalRows } from './exchange.service';
import { getConfiguration, getEmptyingStatements } from './waiting-fields';

/** Has fields count as changed that the back end may have by now. Answers whether there were any. */
export async function wakeFields(
  run: SyncRun,
  { table: { name: table, fields }, documents, exchanges, waiting }: LocalRows,
  webDocuments: readonly DocumentRecord[],
): Promise<boolean> {
  const unnamed = run.unnamedFields.get(table) ?? [];
  const woken = waiting.filter(
    ({ field, configuration }) =>
      !unnamed.includes(String(field)) || configuration !== getConfiguration(),
  );
  const uniqKey = StaticConfig.getUniqKey(table);
  const statements = woken.flatMap(({ localId, field: name }): SqlStatement[] => {
    const row = documents.find(({ xxx_id }) => xxx_id === localId);
    const web = webDocuments.find((document) => document[uniqKey] === row?.[uniqKey]);
    const field = fields.find((each) => each.name === name);
    if (!row || !web || !field) {
      return [];
    }
    const forget = {
      sql: 'DELETE FROM xxxWaitingFields WHERE tableName = ? AND localId = ? AND field = ?',
      parameters: [table, localId, name],
    };
    // Some back ends keep what they get until there is a column.
    return isSameField(field, exchanges.get(row.xxx_id)?.before ?? row, web)
      ? [forget]
      : [
          // The row as it is now becomes the version before, unless there is one.
          {
            sql: `UPDATE ${sqlName(table)} SET xxx_id = xxx_id WHERE xxx_id = ?`,
            parameters: [localId],
          },
          ...getEmptyingStatements(table, localId, [field.name]),
          forget,
        ];
  });
  if (statements.length > 0) {
    await run.database.transaction(statements);
  }
  return statements.length > 0;
}
