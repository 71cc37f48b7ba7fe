import type { SqlStatement } from '#platform';
import { sqlName } from './table-columns';

// Some documents are stored before they are complete, since their last values depend on the others that
// are there. The table `xxxUnfinished` holds their rows, and the page that makes them.

// Without a row id of its own, a note leaves that of the noted row the one that was inserted last.
export const CREATE_UNFINISHED = `CREATE TABLE IF NOT EXISTS xxxUnfinished (
  xxx_table TEXT, xxx_id INTEGER, page REAL, PRIMARY KEY (xxx_table, xxx_id)) WITHOUT ROWID`;

/** Notes the row that was inserted last. */
export function noteUnfinished(table: string): SqlStatement {
  return {
    sql: 'INSERT INTO xxxUnfinished VALUES (?, last_insert_rowid(), ?)',
    parameters: [table, getPage()],
  };
}

export function forgetUnfinished(table: string, id: unknown): SqlStatement {
  return {
    sql: 'DELETE FROM xxxUnfinished WHERE xxx_table = ? AND xxx_id = ?',
    parameters: [table, id],
  };
}

/** Holds for the rows of a table that are complete: a synchronisation sends no others. */
export function isFinishedSQL(table: string): string {
  const name = sqlName(table);
  return `${name}.xxx_id NOT IN (SELECT xxx_id FROM xxxUnfinished WHERE xxx_table = '${name}')`;
}

/** Finds the rows that an earlier page never completed. Nobody was told that they are saved. */
export function findAbandoned(): SqlStatement {
  return {
    sql: `SELECT xxx_table, xxx_id FROM xxxUnfinished
      JOIN sqlite_master ON name = xxx_table WHERE page <> ?`,
    parameters: [getPage()],
  };
}

export function removeAbandoned(rows: { xxx_table: string; xxx_id: number }[]): SqlStatement[] {
  return rows.flatMap(({ xxx_table, xxx_id }) => [
    { sql: `DELETE FROM ${sqlName(xxx_table)} WHERE xxx_id = ?`, parameters: [xxx_id] },
    forgetUnfinished(xxx_table, xxx_id),
  ]);
}

/** The same for as long as the page lives, also when the application in it starts anew. */
export function getPage(): number {
  return performance.timeOrigin;
}
