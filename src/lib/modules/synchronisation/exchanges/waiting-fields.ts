import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { SqlStatement } from '#platform';

// What was written into a column that the back end doesn't have yet waits until any document names that column. The
// table `xxxWaitingFields` tells where, and under which version of the configuration it left last.

/** In place of a row: what others may have written into the column is to be fetched. */
export const WHOLE_TABLE = 0;

export const CREATE_WAITING = `CREATE TABLE IF NOT EXISTS xxxWaitingFields (
  tableName TEXT, localId INTEGER, field TEXT, configuration TEXT, PRIMARY KEY (tableName, localId, field)) WITHOUT ROWID`;

export function getWaitingStatements(
  table: string,
  localId: number,
  fields: readonly string[],
): SqlStatement[] {
  return fields.map((field) => ({
    sql: 'INSERT OR REPLACE INTO xxxWaitingFields VALUES (?, ?, ?, ?)',
    parameters: [table, localId, field, getConfiguration()],
  }));
}

export function getForgetWaitingStatement(table: string, localId: unknown): SqlStatement {
  return {
    sql: 'DELETE FROM xxxWaitingFields WHERE tableName = ? AND localId = ?',
    parameters: [table, localId],
  };
}

/** Reads the fields that wait, but for rows of which it is still to be seen what has arrived. */
export function getReadWaitingStatement(table: string): SqlStatement {
  return {
    sql: `SELECT localId, field, configuration FROM xxxWaitingFields LEFT JOIN xxxExchanges USING (tableName, localId)
      WHERE tableName = ? AND sent IS NULL`,
    parameters: [table],
  };
}

/** Changes what a row had when both sides held the same. Null takes a field for empty. */
export function getBaseStatement(
  table: string,
  localId: unknown,
  values: DocumentRecord,
): SqlStatement {
  return {
    sql: 'UPDATE xxxRowsBefore SET row = json_patch(row, ?) WHERE tableName = ? AND localId = ?',
    parameters: [JSON.stringify(values), table, localId],
  };
}

/** Each new version of the configuration may come with one of the back end. */
export function getConfiguration(): string {
  return StaticConfig.config.configVersion?.configCommitId ?? '';
}
