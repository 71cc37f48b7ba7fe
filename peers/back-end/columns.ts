import type { DatabaseSync } from 'node:sqlite';
import type { Migration, MigrationField, Table, TableField } from '#lib/documents/config-document';
import { OWN_LEAD, UNNOTICED_SECONDS } from './dating.ts';

const COLUMN_TYPES: Record<string, string> = {
  RELATION: 'INTEGER',
  IMAGE: 'TEXT',
  VIDEO: 'TEXT',
  JSON: 'TEXT',
};

/** Holds what a document says of fields for which there is no column yet. */
const KEPT_PARTS: TableField = { name: 'xxx_kept', type: 'TEXT' };

/** Changes in a stored table what no comparison with the new schema tells: other names and types, and a fresh start. */
export function changeColumns(database: DatabaseSync, migration: Migration, now: number): void {
  const { type, tableName = '', fields = [] } = migration;
  for (const field of fields) {
    const columns = getColumns(database, tableName);
    if (type === 'deleteColumn' && columns.has(field.name)) {
      database.exec(`ALTER TABLE ${quote(tableName)} DROP COLUMN ${quote(field.name)}`);
    }
    if (type === 'updateColumn' && columns.has(field.oldName ?? '')) {
      replaceColumn(database, tableName, field, columns);
      if (field.name !== field.oldName) {
        dateAnew(database, tableName, field.name, now);
      }
    }
  }
}

/** Makes the table and the columns that the database lacks. */
export function addMissingColumns(database: DatabaseSync, table: Table): void {
  const name = quote(table.name);
  database.exec(`
    CREATE TABLE IF NOT EXISTS ${name} (
      xxx_key INTEGER PRIMARY KEY AUTOINCREMENT, xxx_last_update INTEGER, xxx_deleted INTEGER
    )
  `);
  const columns = getColumns(database, table.name);
  const fields = [KEPT_PARTS, ...getStoredFields(table)];
  for (const field of fields.filter((field) => !columns.has(field.name))) {
    database.exec(`ALTER TABLE ${name} ADD COLUMN ${quote(field.name)} ${getColumnType(field)}`);
  }
}

/** The field under which the documents of a table have their key. */
export function getKeyName({ uniqKey }: Table): string {
  return uniqKey || 'api_id';
}

/** The key has a column of its own, which stays when the schema names it otherwise. */
export function getStoredFields(table: Table): TableField[] {
  return table.fields.filter(({ name }) => name !== getKeyName(table));
}

/** Names and types come from outside; SQLite takes whatever stands in quotes. */
export function quote(name: string): string {
  return `"${name.replaceAll('"', '""')}"`;
}

function replaceColumn(
  database: DatabaseSync,
  tableName: string,
  field: MigrationField,
  columns: Set<string>,
): void {
  const [table, oldName, newName] = [tableName, field.oldName ?? '', field.name].map(quote);
  const isThere = newName !== oldName && columns.has(field.name);
  database.exec(`
    ALTER TABLE ${table} ADD COLUMN xxx_moved ${getColumnType(field)};
    UPDATE ${table} SET xxx_moved = ${isThere ? `COALESCE(${oldName}, ${newName})` : oldName};
    ALTER TABLE ${table} DROP COLUMN ${oldName};
    ${isThere ? `ALTER TABLE ${table} DROP COLUMN ${newName};` : ''}
    ALTER TABLE ${table} RENAME COLUMN xxx_moved TO ${newName};
  `);
}

/** Devices that had the new name before have got these documents without the column, and take only what is newer. */
function dateAnew(database: DatabaseSync, table: string, column: string, now: number): void {
  const time = `MAX(?, xxx_last_update + ${UNNOTICED_SECONDS + 1}) + ${OWN_LEAD}`;
  database
    .prepare(
      `UPDATE ${quote(table)} SET xxx_last_update = ${time} WHERE ${quote(column)} IS NOT NULL`,
    )
    .run(now);
}

export function getColumns(database: DatabaseSync, table: string): Set<string> {
  const columns = database.prepare('SELECT name FROM pragma_table_info(?)').all(table);
  return new Set(columns.map(({ name }) => String(name)));
}

function getColumnType({ type }: TableField): string {
  return quote(COLUMN_TYPES[type] ?? type);
}
