import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { sqlName } from '#lib/storage/database/table-columns';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlStatement } from '#platform';
import { isSameField, toText } from './document-values';
import type { LocalRows } from './exchange.service';
import {
  getConfiguration,
  getBaseStatement,
  getWaitingStatements,
  WHOLE_TABLE,
} from './waiting-fields';

/**
 * Has both sides exchange fields for which the back end may have got a column: what was written here counts as changed, and
 * what others have there is fetched. Answers whether there were any.
 */
export async function wakeFields(
  run: SyncRun,
  rows: LocalRows,
  webDocuments: readonly DocumentRecord[],
  isWholeTable: boolean,
): Promise<boolean> {
  const { table, waiting } = rows;
  const unnamed = run.unnamedFields.get(table.name) ?? [];
  const isNamed = (field: unknown) => !unnamed.includes(String(field));
  const absent = waiting.filter(({ localId }) => localId === WHOLE_TABLE).map(({ field }) => field);
  const woken = waiting.filter(
    ({ field, configuration }) => isNamed(field) || configuration !== getConfiguration(),
  );
  const newlyAbsent = unnamed.filter((field) => !absent.includes(field));
  if (woken.length === 0 && newlyAbsent.length === 0) {
    return false;
  }
  const uniqKey = StaticConfig.getUniqKey(table.name);
  const webVersions = new Map(webDocuments.map((document) => [document[uniqKey], document]));
  const pairs = new Map(
    rows.documents.map((row) => [row.xxx_id, { row, web: webVersions.get(row[uniqKey]) }]),
  );
  const statements = woken.flatMap(({ localId, field: name }): SqlStatement[] => {
    const field = table.fields.find((each) => each.name === name);
    const forget = {
      sql: 'DELETE FROM xxxWaitingFields WHERE tableName = ? AND localId = ? AND field = ?',
      parameters: [table.name, localId, name],
    };
    if (!field) {
      return [forget];
    }
    if (localId === WHOLE_TABLE) {
      const incomplete = [...pairs.values()].filter(
        ({ row, web }) => web && toText(web[field.name], field) && !toText(row[field.name], field),
      );
      const ids = incomplete.map(({ row }) => row.xxx_id);
      // Rows that are not compared now have yet to fetch it.
      return [...(isWholeTable ? [forget] : []), getIncompleteStatement(table.name, ids)];
    }
    const { row, web } = pairs.get(Number(localId)) ?? {};
    if (!row || !web) {
      return [];
    }
    // Some back ends keep what they get until there is a column.
    return isSameField(field, rows.exchanges.get(row.xxx_id)?.before ?? row, web)
      ? [forget]
      : [
          // The row as it is now becomes the version before, unless there is one.
          {
            sql: `UPDATE ${sqlName(table.name)} SET xxx_id = xxx_id WHERE xxx_id = ?`,
            parameters: [localId],
          },
          getBaseStatement(table.name, localId, { [field.name]: null }),
          forget,
        ];
  });
  await run.database.transaction([
    ...statements,
    ...getWaitingStatements(table.name, WHOLE_TABLE, unnamed),
  ]);
  return statements.length > 0;
}

function getIncompleteStatement(table: string, localIds: readonly number[]): SqlStatement {
  return {
    sql: `UPDATE xxxExchanges SET isIncomplete = 1
      WHERE tableName = ? AND localId IN (SELECT value FROM json_each(?))`,
    parameters: [table, JSON.stringify(localIds)],
  };
}
