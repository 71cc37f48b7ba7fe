import type { TableField } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord } from '#lib/documents/document-types';
import { onceForSchema } from './once-for-schema';
import {
  getColumns,
  getFieldColumns,
  getFields,
  getLocalLink,
  getWrittenColumns,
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

/** Inserts all documents, as many at once as one statement takes. */
export function getInsertStatements(
  table: string,
  documents: readonly DocumentRecord[],
): WriteStatement[] {
  const batchSize = getBatchSize(table);
  const inserts: WriteStatement[] = [];
  for (let start = 0; start < documents.length; start += batchSize) {
    inserts.push(getInsertStatement(table, documents.slice(start, start + batchSize)));
  }
  return inserts;
}

export function getInsertStatement(table: string, documents: DocumentRecord[]): WriteStatement {
  const fields = getFields(table);
  const { start, row } = onceForSchema(`insert into ${table}`, () => ({
    start: `INSERT INTO ${sqlName(table)} (${getInsertFieldSQL(fields)}) VALUES`,
    row: `(${getInsertFieldQuestionMarkSQL(fields)})`,
  }));
  return {
    sql: `${start} ${documents.map(() => row).join(', ')}`,
    parameters: documents.flatMap((document) => getInsertFieldValues(table, fields, document)),
  };
}

/** Inserts thousands of documents at once, twice as fast. They travel as one JSON text. */
export function getBulkInsertStatement(table: string, documents: DocumentRecord[]): WriteStatement {
  const fields = getFields(table);
  const values = getWrittenColumns(fields).map((_, index) => `value ->> ${index}`);
  return {
    sql: `INSERT INTO ${sqlName(table)} (${getInsertFieldSQL(fields)})
      SELECT ${values.join(', ')} FROM json_each(?)`,
    parameters: [
      JSON.stringify(documents.map((document) => getInsertFieldValues(table, fields, document))),
    ],
  };
}

export function getUpdateStatement(table: string, document: DocumentRecord): WriteStatement {
  const fields = getFields(table);
  return {
    sql: `UPDATE ${sqlName(table)} SET ${getUpdateFieldSQL(fields)} WHERE xxx_id = ?`,
    parameters: [...getInsertFieldValues(table, fields, document), document.xxx_id],
  };
}

/**
 * Writes what the document says otherwise than it did before, beside the name of its table. What it
 * doesn't carry has not changed. The two columns of a relation only make sense together.
 */
export function getChangeStatement(
  table: string,
  before: DocumentRecord,
  document: DocumentRecord,
): WriteStatement {
  const fields = getFields(table);
  const valuesBefore = getInsertFieldValues(table, fields, before);
  const values = getInsertFieldValues(table, fields, { ...before, ...document });
  const columns = getWrittenColumns(fields);
  const differing = columns.filter((_, index) => !isSame(values[index], valuesBefore[index]));
  const pairs = fields.filter(isRelation).map(getFieldColumns);
  const changed = new Set([
    'xxx_table',
    ...differing,
    ...pairs.filter((pair) => pair.some((column) => differing.includes(column))).flat(),
  ]);
  const media = new Set(fields.filter(isMedia).flatMap(getFieldColumns));
  const assignments = [...changed].map((column) => {
    const index = columns.indexOf(column);
    return media.has(column)
      ? {
          sql: `${column} = ${getMergedMediaSQL(`${sqlName(table)}.${column}`)}`,
          parameters: [valuesBefore[index], values[index]],
        }
      : { sql: `${column} = ?`, parameters: [values[index]] };
  });
  return {
    sql: `UPDATE ${sqlName(table)} SET ${assignments.map(({ sql }) => sql).join(', ')} WHERE xxx_id = ?`,
    parameters: [...assignments.flatMap(({ parameters }) => parameters), document.xxx_id],
  };
}

/**
 * The new list of pictures, after the one before. While the files of new ones were written, a synchronisation may have
 * changed the row: then its list counts, without what was removed and with what was added. An empty column may be read as
 * null, which is written as a text.
 */
function getMergedMediaSQL(column: string): string {
  const entries = (list: string) =>
    `(SELECT value FROM json_each(IIF(json_valid(${list}), ${list}, '[]')) WHERE type = 'object')`;
  return `(WITH xxxChange (listBefore, list) AS (VALUES (?, ?))
    SELECT CASE WHEN IFNULL(${column}, 'null') = IFNULL(listBefore, 'null') THEN list ELSE (
      SELECT json_group_array(json(value)) FROM (
        SELECT value FROM ${entries(column)}
        WHERE value NOT IN ${entries('listBefore')} OR value IN ${entries('list')}
        UNION ALL
        SELECT value FROM ${entries('list')}
        WHERE value NOT IN ${entries('listBefore')} AND value NOT IN ${entries(column)})
    ) END FROM xxxChange)`;
}

export function getClearSQL(table: string): string {
  return `DELETE FROM ${sqlName(table)} WHERE 1`;
}

export function getInsertFieldSQL(fields: readonly TableField[]): string {
  return getWrittenColumns(fields).join(', ');
}

export function getInsertFieldQuestionMarkSQL(fields: readonly TableField[]): string {
  return getWrittenColumns(fields)
    .map(() => '?')
    .join(', ');
}

export function getUpdateFieldSQL(fields: readonly TableField[]): string {
  return getWrittenColumns(fields)
    .map((column) => `${column} = ?`)
    .join(', ');
}

/** The values of the written columns, in their order. */
export function getInsertFieldValues(
  table: string,
  fields: readonly TableField[],
  document: DocumentRecord,
): unknown[] {
  const values = [table, getLastUpdate(document), document.xxx_deleted ?? 0];
  for (const field of fields) {
    const value = document[field.name];
    if (isRelation(field)) {
      const { key, localId } = getLink(field, document);
      values.push(key || DEFAULT_LOCAL_KEY_VALUE, localId || DEFAULT_LOCAL_KEY_VALUE);
    } else {
      const isText = typeof value === 'string';
      values.push(isStructured(field) && !isText ? JSON.stringify(value) : value);
    }
  }
  return values;
}

export function getLastUpdate(document: DocumentRecord): unknown {
  return document.xxx_last_update || document.last_update || document._last_update || 0;
}

/** The columns of a relation. Where the related document itself stands, it is linked to. */
function getLink(
  { name, relation }: TableField,
  document: DocumentRecord,
): { key: unknown; localId: unknown } {
  const key = document[name];
  if (typeof key !== 'object' || key === null || Array.isArray(key)) {
    return { key, localId: document[getLocalLink(name)] };
  }
  const related = key as DocumentRecord;
  const relatedKey = related[StaticConfig.getUniqKey(relation?.dbName ?? '')];
  const isKnown = !!relatedKey && relatedKey !== DEFAULT_API_KEY_VALUE;
  // Only a local id finds a document that the back end doesn't know. Some of them have no key at all.
  return isKnown || !related.xxx_id
    ? { key: relatedKey, localId: null }
    : { key: DEFAULT_API_KEY_VALUE, localId: related.xxx_id };
}

function isMedia({ type }: TableField): boolean {
  return type === 'IMAGE' || type === 'VIDEO';
}

/** Compares values as the database keeps them: nothing is null, a switch is 1 or 0. */
function isSame(one: unknown, other: unknown): boolean {
  return toStored(one) === toStored(other);
}

function toStored(value: unknown): unknown {
  return typeof value === 'boolean' ? Number(value) : (value ?? null);
}
