import type { Migration, Table, TableField } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { SqlRow, SqlStatement } from '#platform';
import { getFieldColumns, getSystemColumnsSQL, isRelation, sqlName } from './table-columns';

/** Field types whose columns are declared otherwise. */
const COLUMN_TYPES: Record<string, string> = {
  IMAGE: 'VARCHAR(250)',
  VIDEO: 'VARCHAR(250)',
  JSON: 'TEXT',
};

/** Finds the columns of all tables. */
export const FIND_COLUMNS: SqlStatement = {
  sql: `SELECT tables.name AS tableName, columns.name AS columnName, columns.type AS columnType
    FROM sqlite_master AS tables JOIN pragma_table_info(tables.name) AS columns
    WHERE tables.type = 'table'`,
};

/** Adds the system columns that a table lacks, since it was made by an older version of the player. */
export function getMissingSystemColumnsSQL(columns: SqlRow[]): SqlStatement[] {
  // A saved state opens its database before its project is there, which then opens it again.
  const { globalConfigDecoded } = StaticConfig.config;
  return Object.keys(globalConfigDecoded?.databaseManager.tables ?? {}).flatMap((table) =>
    getMissingColumnsSQL(table, getSystemColumnsSQL(table), columns),
  );
}

/** Adds the columns of fields that a table lacks, since the migration that makes them was edited. */
export function getMissingFieldsSQL({ name, fields }: Table, columns: SqlRow[]): SqlStatement[] {
  const declarations = fields.flatMap((field) =>
    getFieldColumns(field).map((column) => [column, getColumnType(field)]),
  );
  return getMissingColumnsSQL(name, Object.fromEntries(declarations), columns);
}

/** The columns are those of all tables. A table that isn't there lacks nothing. */
function getMissingColumnsSQL(
  table: string,
  declarations: Record<string, string>,
  columns: SqlRow[],
): SqlStatement[] {
  const present = getPresentColumns(table, columns);
  return Object.entries(declarations)
    .filter(([name]) => present.size > 0 && !present.has(name.toLowerCase()))
    .map((column) => ({ sql: `ALTER TABLE ${sqlName(table)} ADD COLUMN ${column.join(' ')}` }));
}

/**
 * Has the next synchronisation fetch the documents of a table anew that has got columns. They came without what
 * the back end has in the new ones, and would empty that when they are sent.
 */
export function getFetchingStatements(table: string, columns: SqlRow[]): SqlStatement[] {
  return getPresentColumns('xxxExchanges', columns).has('isincomplete')
    ? [{ sql: 'UPDATE xxxExchanges SET isIncomplete = 1 WHERE tableName = ?', parameters: [table] }]
    : [];
}

/** SQLite takes names for the same that differ only in case. */
export function getPresentColumns(table: string, columns: SqlRow[]): Set<string> {
  return new Set(
    columns
      .filter(({ tableName }) => String(tableName).toLowerCase() === table.toLowerCase())
      .map(({ columnName }) => String(columnName).toLowerCase()),
  );
}

/** Whoever undoes a migration and makes it anew finds its columns there. */
export function withoutPresentColumns(
  statements: string[],
  { type, tableName = '', fields = [] }: Migration,
  columns: SqlRow[],
): string[] {
  if (type !== 'addColumn' || fields.some(isRelation)) {
    return statements;
  }
  const present = getPresentColumns(tableName, columns);
  return statements.filter((_, index) => !present.has(fields[index].name.toLowerCase()));
}

/**
 * The fields whose columns are there, although the migrations that ran here explain only the given ones: some were undone
 * or disabled since. Of a newer version of the project, to which the device may return, only the columns are known.
 */
export function getUnexplainedFields(
  name: string,
  explained: readonly TableField[],
  columns: SqlRow[],
): TableField[] {
  const present = getPresentColumns(name, columns);
  const take = (field: TableField) =>
    getFieldColumns(field).every((column) => present.delete(column.toLowerCase()));
  explained.forEach(take);
  const configured = (StaticConfig.databaseManager.tables[name]?.fields ?? []).filter(take);
  const others = columns
    .filter(({ tableName }) => tableName === name)
    .map(({ columnName, columnType }) => ({ name: columnName, type: columnType }) as TableField)
    .filter((field) => present.has(field.name.toLowerCase()) && !field.name.startsWith('xxx_'));
  return [...configured, ...others];
}

export function getColumnType(field: TableField): string {
  return isRelation(field) ? 'INTEGER' : (COLUMN_TYPES[field.type] ?? field.type);
}
