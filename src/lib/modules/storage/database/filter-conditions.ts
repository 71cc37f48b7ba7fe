/*
 * Turns the filters of a query into SQL conditions with bound values. Filters whose expressions
 * need a document are set apart first, as SQL can't answer them. Each of the others becomes a left
 * side, which names a column or an SQL expression, and a comparison that depends on the value and
 * on the type of the column. Values may come from expressions that answer later, so conditions are
 * emitted, not returned.
 */
import { defaultIfEmpty, forkJoin, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { TableFieldType } from '#lib/documents/config-document';
import {
  ANY_VALUE,
  DEFAULT_API_KEY_VALUE,
  DEFAULT_LOCAL_KEY_VALUE,
} from '#lib/documents/document-types';
import type { DocumentFilter, SplitFilters } from '#lib/documents/document-types';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { currentValue } from '#lib/shared/utils/current-value';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { toColumnValue } from './column-value';
import { getKeySQL, getSources, nameRelatedColumns } from './select-statements';
import { getFields, getLocalLink, isStructured } from './table-columns';

/** A comparison with the values that are bound to it. */
export interface Condition {
  /**
   * Has one question mark for each entry of values, in the same order, as they are matched by
   * position.
   */
  sql: string;
  values: unknown[];
}

/**
 * A filter with a key and an evalValue goes to the loop as well, since one side that needs the
 * document is enough. Dismissed filters end up in neither list.
 */
export function splitFilters(filters: DocumentFilter[]): SplitFilters {
  const takesDocument = ({ evalKey, evalValue }: DocumentFilter) => !!(evalKey || evalValue);
  const counting = withoutDismissed(filters);
  return {
    sqlFilters: counting.filter((filter) => !takesDocument(filter)),
    loopFilters: counting.filter(takesDocument),
  };
}

/** Emits the conditions once, when the values of all are known. */
export function getWhereFilters(
  table: string,
  filters: DocumentFilter[],
  context: object,
): Observable<Condition[]> {
  // With no filters forkJoin completes without a value, and the default turns that into an empty
  // list. It would do the same if a single filter stayed silent, which would drop all conditions;
  // getFilterValue therefore has a default of its own.
  return forkJoin(filters.map((filter) => getWhereFilter(table, filter, context))).pipe(
    defaultIfEmpty([]),
  );
}

export function getWhereFilter(
  table: string,
  filter: DocumentFilter,
  context: object,
): Observable<Condition> {
  const leftSide = getLeftSide(table, filter);
  return getFilterValue(filter, context).pipe(
    map((value) => {
      // Comes before the check for ANY_VALUE, so a search takes whatever it is given as text.
      if (filter.valueAsLike) {
        return getLikeCondition(leftSide, String(value));
      }
      const type = getComparedType(table, filter);
      if (value === ANY_VALUE) {
        return getPresenceCondition(leftSide, type);
      }
      // Handles a single value and a list alike. On a BOOLEAN column 'true' becomes true and
      // 'true', two values, and so needs IN (?, ?). An empty list gives IN (), which SQLite
      // accepts and which matches nothing.
      const values = [value].flat().flatMap((each) => getStoredForms(type, each));
      return Array.isArray(value) || values.length > 1
        ? getListCondition(leftSide, values)
        : { sql: `${leftSide} = ?`, values };
    }),
  );
}

/** Columns are seldom empty themselves: a relation has marks for it, and JSON a text. */
function getPresenceCondition(leftSide: string, type?: TableFieldType): Condition {
  // A relation counts as present when either of its two columns holds something other than a mark
  // for empty.
  if (type === 'RELATION') {
    const marks = [DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE];
    const sql = `(${leftSide} NOT IN (?, ?) OR ${getLocalLink(leftSide)} <> ?)`;
    return { sql, values: [...marks, DEFAULT_LOCAL_KEY_VALUE] };
  }
  // NULLIF makes NULL of the JSON text null, so such a column counts as empty, too.
  const isJson = type && isStructured({ type });
  return { sql: `${isJson ? `NULLIF(${leftSide}, 'null')` : leftSide} IS NOT NULL`, values: [] };
}

/** Any value of the list will do. */
function getListCondition(leftSide: string, values: unknown[]): Condition {
  return { sql: `${leftSide} IN (${values.map(() => '?').join(', ')})`, values };
}

/** SQLite ignores the case of a to z only. Of all other letters the column gives the small ones. */
function getLikeCondition(leftSide: string, pattern: string): Condition {
  const smallPattern = pattern.toLowerCase();
  // Only letters beyond ASCII with a capital of the same length need a replacement: "ß" is left
  // out, as its capital is "SS". For "%École%" the values are "É", "é" and "%école%".
  const letters = [...new Set(smallPattern)]
    .filter((letter) => letter > '\u007f')
    .map((letter) => [letter.toUpperCase(), letter])
    .filter(([capital, letter]) => capital !== letter && capital.length === letter.length);
  // The first pair ends up in the innermost replace, whose question marks come first in the text,
  // so the flattened pairs fit.
  const column = letters.reduce((inner) => `replace(${inner}, ?, ?)`, leftSide);
  // An emptied search has the pattern "%%", which is to find the documents without a value, too.
  return { sql: `IFNULL(${column}, '') LIKE ?`, values: [...letters.flat(), smallPattern] };
}

function getLeftSide(table: string, filter: DocumentFilter): string {
  if (filter.evalKeyWithoutDocument) {
    return nameRelatedColumns(table, filter.evalKeyWithoutDocument);
  }
  if (!filter.key) {
    console.error('A filter should have a key, evalKey or evalKeyWithoutDocument', filter);
    return '';
  }
  const key = getKeySQL(nameRelatedColumns(table, filter.key));
  // Joined tables may have a column of the same name, so a key without a dot gets its table in
  // front.
  return key.includes('.') ? key : `${table}.${key}`;
}

function getFilterValue(filter: DocumentFilter, context: object): Observable<unknown> {
  if (filter.evalValueWithoutDocument) {
    return StaticServiceAccessor.getService('evalService')
      .getValue(filter.evalValueWithoutDocument, context)
      .pipe(currentValue(), defaultIfEmpty(undefined));
  }
  if (filter.value === undefined) {
    console.error('A filter should have a value, evalValue or evalValueWithoutDocument', filter);
    return of('');
  }
  return of(filter.value);
}

function getComparedType(table: string, { key }: DocumentFilter): TableFieldType | undefined {
  return key && !key.includes('xxx_') ? getFieldType(table, key) : undefined;
}

/** Yes and no are numbers in a column, or texts where a designer has typed the values of a question. */
function getStoredForms(type: TableFieldType | undefined, value: unknown): unknown[] {
  const text = String(value);
  return type === 'BOOLEAN' && (text === 'true' || text === 'false')
    ? [text === 'true', text]
    : [toColumnValue(type, value)];
}

function getFieldType(table: string, key: string): TableFieldType | undefined {
  // Reversed, "customer.name" gives the name first and then the alias. Without a dot the alias is
  // undefined and the table itself is searched; an unknown alias gives no type.
  const [name, alias] = nameRelatedColumns(table, key).split('.').reverse();
  const owner = alias ? getSources(table).find((source) => source.alias === alias)?.table : table;
  return owner ? getFields(owner).find((field) => field.name === name)?.type : undefined;
}
