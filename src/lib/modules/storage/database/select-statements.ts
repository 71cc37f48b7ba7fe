import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentQuery, DocumentSort } from '#lib/documents/document-types';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { onceForSchema } from './once-for-schema';
import { getColumns, getFields, getLocalLink, isRelation, sqlName } from './table-columns';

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
 * The statement that reads the documents of a query: with all that their relations lead to, or alone.
 * Its values are those of the conditions, then the limit.
 */
export function getQuerySQL(query: DocumentQuery, conditions: string, isLimited = false): string {
  const { table, filters = [], withRelations = false } = query;
  const sorts = query.sorts ?? [];
  const where = conditions && ` WHERE ${conditions}`;
  const sortSQL = getSortSQL(table, sorts);
  const order = sortSQL && ` ORDER BY ${sortSQL}`;
  const choice = `${where}${order}${isLimited ? ' LIMIT ?' : ''}`;
  if (!withRelations && filters.length === 0 && !sortSQL.includes('.')) {
    return `SELECT * FROM ${sqlName(table)}${choice}`;
  }
  const own = getOwnSource(table);
  const named = getNamedSources(own, `${conditions} ${sortSQL}`);
  if (!withRelations) {
    return `SELECT ${addSelect([own])} FROM ${table}${addLeftJoin(named)}${choice}`;
  }
  const related = getRelatedSources(own);
  const select = `SELECT ${addSelect([own, ...related])} FROM`;
  if (isLimited && named.length === 0) {
    // Only the documents that are given are joined with others, not all that match.
    return `${select} (SELECT * FROM ${table}${choice}) ${table}${addLeftJoin(related)}${order}`;
  }
  return `${select} ${table}${addLeftJoin(related)}${choice}`;
}

/** The related tables that a part of the statement names, with those on the way to them. */
function getNamedSources(own: SelectSource, sql: string): SelectSource[] {
  const names = sql.match(/[\p{L}\p{M}\p{N}_$]+(?=\.)/gu) ?? [];
  return names.every((name) => name === own.alias)
    ? []
    : getRelatedSources(own).filter(({ alias }) =>
        names.some((name) => `${name}__`.startsWith(`${alias}__`)),
      );
}

export function addSelect(sources: SelectSource[]): string {
  return sources
    .flatMap(({ table, alias, prefix }) =>
      getColumns(getFields(table)).map((column) => `${alias}.${column} AS ${prefix}${column}`),
    )
    .join(', ');
}

export function addLeftJoin(sources: SelectSource[]): string {
  return sources.map(({ join }) => join && ` ${join}`).join('');
}

/** The table that is read, followed by all that its relations lead to, depth first. */
export function getSources(table: string): SelectSource[] {
  const own = getOwnSource(table);
  return [own, ...getRelatedSources(own)];
}

function getOwnSource(table: string): SelectSource {
  return { table, alias: sqlName(table), prefix: '', join: '' };
}

/** All that the relations of a table lead to, depth first. */
function getRelatedSources(
  from: SelectSource,
  path: RelationStep[] = [],
  tablesAbove: string[] = [],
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
      join: `LEFT JOIN ${step.tableName} ${alias} ON ${alias}.xxx_id = ${getRelatedIdSQL(from.alias, step)}`,
    };
    return [source, ...getRelatedSources(source, pathToTable, [...tablesAbove, from.table])];
  });
}

/** The name of a related table in a statement. */
export function convertPath(path: RelationStep[]): string {
  return path.map(({ tableName, field }) => `${tableName}X${field}`).join('__');
}

/**
 * The local id of the one document that a relation leads to: of the one with its key, else the one that
 * it names itself. Several may have the same key, and a document must not stand in a list twice.
 */
function getRelatedIdSQL(from: string, { tableName, field }: RelationStep): string {
  const localId = `${from}.${getLocalLink(field)}`;
  const uniqKey = StaticConfig.getUniqKey(tableName);
  if (!getFields(tableName).some(({ name }) => name === uniqKey)) {
    return localId;
  }
  // All documents that the back end doesn't know have the same key: only local ids tell them apart.
  const markers = `${DEFAULT_API_KEY_VALUE}, ${DEFAULT_LOCAL_KEY_VALUE}`;
  const hasKey = `xxx_related.${uniqKey} = ${from}.${field} AND ${from}.${field} NOT IN (${markers})`;
  const idByKey = `SELECT xxx_related.xxx_id FROM ${tableName} AS xxx_related WHERE ${hasKey} LIMIT 1`;
  return `COALESCE((${idByKey}), ${localId})`;
}

/** What documents are ordered by: "name asc,town desc". Empty when no sort has a column. */
export function getSortSQL(table: string, sorts: DocumentSort[]): string {
  return withoutDismissed(sorts)
    .flatMap(({ key, order }) =>
      key ? `${getKeySQL(nameRelatedColumns(table, key))} ${getOrder(order)}` : [],
    )
    .join(',');
}

/**
 * Documents have columns of related documents as "customer__name": a statement knows them as
 * "customerXclient.name". Texts between quotes stay as they are.
 */
export function nameRelatedColumns(table: string, sql: string): string {
  return sql.includes('__')
    ? sql.replace(
        /'[^']*'|[\p{L}\p{M}\p{N}_$.]+/gu,
        (name) => getRelatedColumns(table).get(name) ?? name,
      )
    : sql;
}

function getRelatedColumns(table: string): Map<string, string> {
  return onceForSchema(`related columns of ${table}`, () => {
    const related = getRelatedSources(getOwnSource(table));
    const columns = related.flatMap(({ table: relatedTable, alias, prefix }) =>
      getColumns(getFields(relatedTable)).map((column): [string, string] => [
        `${prefix}${column}`,
        `${alias}.${column}`,
      ]),
    );
    return new Map(columns);
  });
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
