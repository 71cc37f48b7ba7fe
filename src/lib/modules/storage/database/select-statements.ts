import { StaticConfig } from '#lib/config-management/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from './document-types';
import type { DocumentSort } from './document-types';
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

/**
 * The beginning of a statement that reads documents: with all that their relations lead to, or
 * alone. Related tables that the conditions name are joined in any case.
 */
export function getSelectSQL(table: string, withRelations: boolean, conditions: string): string {
  const sources = getSources(table);
  // The name of a table further on begins with the name of the one that leads to it.
  const isNamed = ({ alias }: SelectSource) =>
    conditions.includes(`${alias}.`) || conditions.includes(`${alias}__`);
  const shown = withRelations ? sources : sources.slice(0, 1);
  const joined = withRelations ? sources : sources.filter(isNamed);
  return `SELECT ${addSelect(shown)} FROM ${sqlName(table)}${addLeftJoin(joined)}`;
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
  const source = { table, alias: table, prefix: '', join: '' };
  return [source, ...getRelatedSources(source, [], [])];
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
