import type { TableField } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { onceForSchema } from './once-for-schema';

/** The columns that every table begins with, behind its local id. */
const SYSTEM_COLUMNS = ['xxx_table', 'xxx_last_update', 'xxx_deleted'] as const;

/** Their values are structured, and stored as JSON text. */
const STRUCTURED_TYPES = ['JSON', 'IMAGE', 'VIDEO'];

/**
 * Answers the name if it can stand in a statement, and fails otherwise. Names are not quoted, since
 * SQLite takes an unknown name in quotes for a text.
 */
export function sqlName(name: string): string {
  if (!/^[\p{L}_][\p{L}\p{M}\p{N}_$]*$/u.test(name)) {
    throw new Error(`"${name}" can't be the name of a table or a column`);
  }
  return name;
}

/** The fields of a table in the order of its columns. Fails when the configuration has no such table. */
export function getFields(table: string): readonly TableField[] {
  return onceForSchema(`fields of ${table}`, () => {
    StaticConfig.getRelations(table);
    return inColumnOrder(StaticConfig.databaseManager.tables[table].fields);
  });
}

/** Whether a table of the configuration has no column for the key that the back end gives its documents. */
export function lacksKey(table: string): boolean {
  const fields = StaticConfig.databaseManager.tables[table]?.fields;
  return !!fields?.every(({ name }) => name !== StaticConfig.getUniqKey(table));
}

/** Relations stand behind all other fields. */
export function inColumnOrder(fields: readonly TableField[]): TableField[] {
  return [...fields.filter((field) => !isRelation(field)), ...fields.filter(isRelation)];
}

/** All columns of a table with these fields. */
export function getColumns(fields: readonly TableField[]): string[] {
  return ['xxx_id', ...getWrittenColumns(fields)];
}

/** The columns that a write fills: all but the local id, which the database gives. */
export function getWrittenColumns(fields: readonly TableField[]): string[] {
  return [...SYSTEM_COLUMNS, ...fields.flatMap(getFieldColumns)];
}

/** The declarations of the system columns by name. They suit the rows that a table has already. */
export function getSystemColumnsSQL(
  table: string,
): Record<(typeof SYSTEM_COLUMNS)[number], string> {
  return {
    xxx_table: `VARCHAR(50) DEFAULT '${sqlName(table)}'`,
    xxx_last_update: 'INTEGER DEFAULT 0',
    xxx_deleted: 'INTEGER DEFAULT 0',
  };
}

/** The columns of a field: one, or for a relation the related document's key and its local id. */
export function getFieldColumns(field: TableField): string[] {
  const name = sqlName(field.name);
  return isRelation(field) ? [name, getLocalLink(name)] : [name];
}

/** The column that holds the local id of a related document. */
export function getLocalLink(relationField: string): string {
  return `${relationField}_localDB`;
}

export function isRelation({ type }: TableField): boolean {
  return type === 'RELATION';
}

export function isStructured({ type }: Pick<TableField, 'type'>): boolean {
  return STRUCTURED_TYPES.includes(type);
}
