import type { SqlRow, SqlStatement } from '#platform';
import { sqlName } from './table-columns';

// A synchronisation asks how often a row has changed since both sides held the same, and how it was then. Two
// triggers note that, whoever writes, for the rows that stand in `xxxExchanges`: the first counts there, and the
// second keeps the row in `xxxRowsBefore`, which holds only rows that have changed.

export const CREATE_ROWS_BEFORE = `CREATE TABLE IF NOT EXISTS xxxRowsBefore (
  tableName TEXT, localId INTEGER, row TEXT, PRIMARY KEY (tableName, localId)) WITHOUT ROWID`;

/** Finds the triggers that name every column: a migration that takes one away would fail. */
export const FIND_KEEPING_TRIGGERS = `SELECT name FROM sqlite_master
  WHERE type = 'trigger' AND name GLOB 'xxx_before_*'`;

export function getRemovalStatements(triggers: readonly SqlRow[]): SqlStatement[] {
  return triggers.map(({ name }) => ({ sql: `DROP TRIGGER ${name}` }));
}

/** Finds the columns of the tables that nobody watches, in a database that has been synchronised. */
export const FIND_UNWATCHED = `SELECT tables.name AS tableName, columns.name AS columnName
  FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS columns
  WHERE tables.type = 'table' AND 'xxxExchanges' IN (SELECT name FROM sqlite_master)
    AND 'xxx_before_' || tables.name NOT IN (SELECT name FROM sqlite_master)`;

/** Watches a table from now on, if its columns are among those that were found. */
export function getWatchingStatements(table: string, found: readonly SqlRow[]): SqlStatement[] {
  const name = sqlName(table);
  // Also those of another version of the project, to which the device may return.
  const columns = found
    .filter(({ tableName, columnName }) => tableName === name && columnName !== 'xxx_id')
    .map(({ columnName }) => String(columnName));
  if (columns.length === 0) {
    return [];
  }
  return [
    { sql: CREATE_ROWS_BEFORE },
    {
      sql: `CREATE TRIGGER IF NOT EXISTS xxx_changes_${name} AFTER UPDATE ON ${name} BEGIN
        UPDATE xxxExchanges SET changes = changes + 1
        WHERE tableName = '${name}' AND localId = NEW.xxx_id; END`,
    },
    {
      // What has left is no common version until the back end shows it.
      sql: `CREATE TRIGGER xxx_before_${name} BEFORE UPDATE ON ${name} BEGIN
        INSERT OR REPLACE INTO xxxRowsBefore SELECT tableName, localId, ${toJsonSQL(columns)} FROM xxxExchanges
        WHERE tableName = '${name}' AND localId = OLD.xxx_id
          AND changes = 0 AND sent IS NULL AND webTime IS NOT NULL; END`,
    },
  ];
}

/** SQLite makes no object of more columns at once. */
const MOST_COLUMNS = 400;

/** The old row as JSON. An empty column may be left out. */
function toJsonSQL(columns: readonly string[]): string {
  const pairs = columns.slice(0, MOST_COLUMNS).map((column) => `'${column}', OLD.${column}`);
  const object = `json_object(${pairs.join(', ')})`;
  const others = columns.slice(MOST_COLUMNS);
  return others.length > 0 ? `json_patch(${object}, ${toJsonSQL(others)})` : object;
}
