import type { TableField } from '#lib/config-management/state/config-document';
import { DEFAULT_LOCAL_KEY_VALUE } from './document-types';
import type { DocumentRecord } from './document-types';
import {
  getColumns,
  getFieldColumns,
  getFields,
  getLocalLink,
  isRelation,
  isStructured,
  sqlName,
} from './table-columns';

const BATCH_SIZE = 100;
/** SQLite takes no more in one statement. */
const MOST_VALUES = 32_766;

export interface WriteStatement {
  sql: string;
  parameters: unknown[];
}

/** How many documents one statement inserts, with room for their local ids. */
export function getBatchSize(table: string): number {
  const columns = getColumns(getFields(table));
  return Math.min(BATCH_SIZE, Math.floor(MOST_VALUES / columns.length));
}

export function getInsertStatement(table: string, documents: DocumentRecord[]): WriteStatement {
  const fields = getFields(table);
  const row = `(${getInsertFieldQuestionMarkSQL(fields)})`;
  const rows = documents.map(() => row).join(', ');
  return {
    sql: `INSERT INTO ${sqlName(table)} (${getInsertFieldSQL(fields)}) VALUES ${rows}`,
    parameters: documents.flatMap((document) => getInsertFieldValues(table, fields, document)),
  };
}

export function getUpdateStatement(table: string, document: DocumentRecord): WriteStatement {
  const fields = getFields(table);
  return {
    sql: `UPDATE ${sqlName(table)} SET ${getUpdateFieldSQL(fields)} WHERE xxx_id = ?`,
    parameters: [...getInsertFieldValues(table, fields, document), document['xxx_id']],
  };
}

export function getClearSQL(table: string): string {
  return `DELETE FROM ${sqlName(table)} WHERE 1`;
}

/** The columns that a write fills: all but the local id, which the database gives. */
function getWrittenColumns(fields: TableField[]): string[] {
  return ['xxx_table', 'xxx_last_update', 'xxx_deleted', ...fields.flatMap(getFieldColumns)];
}

export function getInsertFieldSQL(fields: TableField[]): string {
  return getWrittenColumns(fields).join(', ');
}

export function getInsertFieldQuestionMarkSQL(fields: TableField[]): string {
  return getWrittenColumns(fields)
    .map(() => '?')
    .join(', ');
}

export function getUpdateFieldSQL(fields: TableField[]): string {
  return getWrittenColumns(fields)
    .map((column) => `${column} = ?`)
    .join(', ');
}

/** The values of the written columns, in their order. */
export function getInsertFieldValues(
  table: string,
  fields: TableField[],
  document: DocumentRecord,
): unknown[] {
  const values = [table, getLastUpdate(document), document['xxx_deleted'] ?? 0];
  for (const field of fields) {
    const value = document[field.name];
    if (isRelation(field)) {
      const localId = document[getLocalLink(field.name)];
      values.push(value || DEFAULT_LOCAL_KEY_VALUE, localId || DEFAULT_LOCAL_KEY_VALUE);
    } else {
      const isText = typeof value === 'string';
      values.push(isStructured(field) && !isText ? JSON.stringify(value) : value);
    }
  }
  return values;
}

export function getLastUpdate(document: DocumentRecord): unknown {
  return document['xxx_last_update'] || document['last_update'] || document['_last_update'] || 0;
}
