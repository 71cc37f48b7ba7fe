import { StaticConfig } from '#lib/config-management/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from './document-types';
import type { DocumentQuery, DocumentSort } from './document-types';
import {
  getFieldColumns,
  getFields,
  getLocalLink,
  isRelation,
  sqlName,
  SYSTEM_COLUMNS,
} from './table-columns';

/** One step from a table to a related one. */
export interface RelationStep {
  tableName: string;
  field: string;
  /** The name under which the related document is nested. */
  objectFieldName: string;
}

/** A table as a statement reads it. */
export interface SelectSource {
  table: string;
  /** How the statement names the table. */
  alias: string;
  /** What the names of its columns in the result begin with. */
  prefix: string;
  /** What brings the table into the statement; empty for the table that is read. */
  join: string;
}

/** The statement that reads the documents of a query, but for its limit. */
export function getQuerySQL(query: DocumentQuery, conditions: string): string {
  const { table, filters = [], sorts, withRelations = false } = query;
  const select =
    withRelations || filters.length > 0
      ? getSelectSQL(table, withRelations, conditions)
      : `SELECT * FROM ${sqlName(table)}`;
  const order = getSortSQL(sorts ?? []);
  return [select, conditions && `WHERE ${conditions}`, order && `ORDER BY ${order}`]
    .filter(Boolean)
    .join(' ');
}

/**
 * The beginning of a statement that reads documents: with all that their relations lead to, or
 * alone. Related tables that the conditions name are joined in any case.
 */
export function getSelectSQL(table: string, withRelations: boolean, conditions: string): string {
  if (withRelations) {
    const sources = getSources(table);
    return `SELECT ${addSelect(sources)} FROM ${table}${addLeftJoin(sources)}`;
  }
  const select = `SELECT ${addSelect([getOwnSource(table)])} FROM ${table}`;
  const namesOthers = conditions.replaceAll(`${table}.`, '').includes('.');
  return namesOthers ? select + addLeftJoin(getNamedSources(table, conditions)) : select;
}

/** The name of a table further on begins with the name of the one that leads to it. */
function getNamedSources(table: string, conditions: string): SelectSource[] {
  return getSources(table).filter(
    ({ alias }) => conditions.includes(`${alias}.`) || conditions.includes(`${alias}__`),
  );
}

export function addSelect(sources: SelectSource[]): string {
  return sources
    .flatMap(({ table, alias, prefix }) =>
      [...SYSTEM_COLUMNS, ...getFields(table).flatMap(getFieldColumns)].map(
        (column) => `${alias}.${column} AS ${prefix}${column}`,
      ),
    )
    .join(', ');
}

export function addLeftJoin(sources: SelectSource[]): string {
  return sources.map(({ join }) => join && ` ${join}`).join('');
}

/** The table that is read, followed by all that its relations lead to, depth first. */
export function getSources(table: string): SelectSource[] {
  const source = getOwnSource(table);
  return [source, ...getRelatedSources(source, [], [])];
}

function getOwnSource(table: string): SelectSource {
  return { table, alias: sqlName(table), prefix: '', join: '' };
}

function getRelatedSources(
  from: SelectSource,
  path: RelationStep[],
  tablesAbove: string[],
): SelectSource[] {
  // What a table leads to is left out where the table stands below itself: it would never end.
  if (tablesAbove.includes(from.table)) {
    return [];
  }
  const relations = getFields(from.table).filter(isRelation);
  return relations.flatMap(({ name, relation }) => {
    const step = {
      tableName: sqlName(relation?.dbName ?? ''),
      field: name,
      objectFieldName: sqlName(relation?.objectFieldName || `_rel_${name}`),
    };
    const pathToTable = [...path, step];
    const alias = convertPath(pathToTable);
    const source = {
      table: step.tableName,
      alias,
      prefix: `${from.prefix}${step.objectFieldName}__`,
      join: `LEFT JOIN ${step.tableName} ${alias} ON (${getJoinCondition(from.alias, step, alias)})`,
    };
    return [source, ...getRelatedSources(source, pathToTable, [...tablesAbove, from.table])];
  });
}

/** The name of a related table in a statement. */
export function convertPath(path: RelationStep[]): string {
  return path.map(({ tableName, field }) => `${tableName}X${field}`).join('__');
}

function getJoinCondition(from: string, { tableName, field }: RelationStep, to: string): string {
  const hasLocalId = `${from}.${getLocalLink(field)} = ${to}.xxx_id`;
  const uniqKey = StaticConfig.getUniqKey(tableName);
  if (!getFields(tableName).some(({ name }) => name === uniqKey)) {
    return hasLocalId;
  }
  // All documents that the back end doesn't know have the same key: only local ids tell them apart.
  const markers = `${DEFAULT_API_KEY_VALUE}, ${DEFAULT_LOCAL_KEY_VALUE}`;
  const hasKey = `${from}.${field} = ${to}.${uniqKey} AND ${from}.${field} NOT IN (${markers})`;
  return `${hasKey} OR ${hasLocalId}`;
}

/** What documents are ordered by: "name asc,town desc". Empty when no sort has a column. */
export function getSortSQL(sorts: DocumentSort[]): string {
  return sorts
    .flatMap(({ key, order }) => (key ? `${getKeySQL(key)} ${getOrder(order)}` : []))
    .join(',');
}

/** A column, or one of a table that the statement names: "name" or "customerXclient.name". */
export function getKeySQL(key: string): string {
  return key.split('.').map(sqlName).join('.');
}

function getOrder(order: string | null | undefined): string {
  if (order && !/^(asc|desc)$/i.test(order)) {
    throw new Error(`"${order}" is no order: a sort takes "asc" or "desc"`);
  }
  return order || 'asc';
}
