import { inject, Injectable } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import {
  catchError,
  concatMap,
  defer,
  filter,
  forkJoin,
  from,
  map,
  of,
  switchMap,
  tap,
  toArray,
} from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Config } from '#lib/shared/config';
import { platform } from '#platform';
import type { SqlDatabase, SqlParameters, SqlRow, SqlStatement, SqlWriteResult } from '#platform';
import { SQLExecuterService } from '#variant/storage/database/sql-executer.service';
import { DEFAULT_API_KEY_VALUE } from '#lib/documents/document-types';
import type {
  DocumentFilter,
  DocumentQuery,
  DocumentRecord,
  DocumentSort,
  SplitFilters,
  StoredDocument,
  WriteResult,
} from '#lib/documents/document-types';
import { getWhereFilters, splitFilters } from './filter-conditions';
import { FilterService } from './filter.service';
import { onceForSchema } from './once-for-schema';
import { getQuerySQL } from './select-statements';
import { NewFilesService } from './new-files.service';
import { SQLMigrationManagerService } from './sql-migration-manager.service';
import { SQLResultsConverterService } from './sql-results-converter.service';
import { tellEmptied } from './tell-emptied';
import { findUserDatabase } from './user-database';
import { forgetUnfinished, noteUnfinished } from './unfinished-rows';
import {
  getChangeStatement,
  getClearSQL,
  getInsertStatement,
  getInsertStatements,
  getUpdateStatement,
} from './write-statements';
import type { WriteStatement } from './write-statements';

const WEB_DOCUMENT_LIMIT = 15000;
const WEB_LIMIT_MESSAGE = 'doc nb is limited to 15000 on web, get the 15000 firsts';

/** The database refused a read or broke it off. */
class FailedRead extends Error {}

/** Turns document operations into SQL. It knows of a table what the configuration says. */
@Injectable({ providedIn: 'root' })
export class PureSQLService {
  private readonly executer = inject(SQLExecuterService);
  private readonly converter = inject(SQLResultsConverterService);
  private readonly migrationManager = inject(SQLMigrationManagerService);
  private readonly filterService = inject(FilterService);
  /** The files of documents that are being written. */
  readonly newFiles = inject(NewFilesService);

  constructor() {
    platform.databases.emptied
      ?.pipe(
        filter((name) => name === this.executer.database?.name),
        switchMap((name) => this.initializeDataBase(name)),
        switchMap(() => this.updateSchema()),
        takeUntilDestroyed(),
      )
      .subscribe(() => tellEmptied());
  }

  initializeDataBase(name: string): Observable<SqlDatabase> {
    return this.executer
      .initializeDataBase(name)
      .pipe(
        switchMap((database) => this.migrationManager.prepareDatabase().pipe(map(() => database))),
      );
  }

  findUserDatabase(name: string, user: string): Observable<string> {
    return from(findUserDatabase(name, user));
  }

  updateSchema(): Observable<unknown[]> {
    return this.migrationManager.updateSchema().pipe(tap(() => this.newFiles.removeStray()));
  }

  /** Inserts at once. A document that the back end doesn't know gets the key that says so, here too. */
  createDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    return this.insertRow(table, document, []);
  }

  /**
   * Stores a document that the next write to it completes. Without that write it is gone when the
   * database opens next. One that has a row by now keeps it.
   */
  createUnfinishedDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    const id = document.xxx_id as number | undefined;
    return id
      ? this.updateRow(table, id, getUpdateStatement(table, document), [])
      : this.insertRow(table, document, [noteUnfinished(table)]);
  }

  /**
   * Inserts the documents when subscribed, all in one transaction. When that fails, it goes batch by
   * batch, so that a document that can't be stored keeps back only those around it.
   */
  createDocuments(table: string, documents: DocumentRecord[]): Observable<WriteResult> {
    checkList(documents, 'Documents must be an array');
    return defer(() => {
      const inserts = getBatchInserts(table, documents);
      return this.executer.executeTransaction(inserts).pipe(
        map((results) => reportRows(documents, getChanges(results))),
        catchError(() => this.insertBatchByBatch(table, documents, inserts)),
      );
    });
  }

  /** Replaces the content of the table when subscribed, or leaves it as it is when that fails. */
  replaceDocuments(table: string, documents: DocumentRecord[]): Observable<WriteResult> {
    checkList(documents, 'Documents must be an array');
    return defer(() =>
      this.executer.executeTransaction([
        { sql: getClearSQL(table) },
        ...getBatchInserts(table, documents),
      ]),
    ).pipe(
      map(([, ...results]) => reportRows(documents, getChanges(results))),
      catchError((error) => of(reportRows(documents, [], error))),
    );
  }

  /** Rewrites the whole document at once: what it doesn't carry becomes empty. */
  updateDocument(table: string, document: DocumentRecord): Observable<WriteResult> {
    const id = document.xxx_id as number;
    return this.updateRow(table, id, getUpdateStatement(table, document));
  }

  /** Writes at once what the document says otherwise than before, onto the row as it is now. */
  changeDocument(
    table: string,
    before: DocumentRecord,
    document: DocumentRecord,
  ): Observable<WriteResult> {
    const id = document.xxx_id as number;
    return this.updateRow(table, id, getChangeStatement(table, before, document));
  }

  clearAllDocuments(table: string): Observable<unknown> {
    const sql = getClearSQL(table);
    return this.executer.executeDeleteQuery(sql).pipe(
      tap((result) => {
        const { error } = (result ?? {}) as { error?: unknown };
        if (error) {
          console.error('Error in create clear all doc query: ', error, sql);
        }
      }),
    );
  }

  /** Emits the document, or undefined when there is none. A read that fails gives an empty list. */
  getDocumentWithId(
    table: string,
    id: string | number | undefined,
    withRelations?: boolean,
  ): Observable<StoredDocument | never[] | undefined> {
    return this.readDocument(table, '?', [id], withRelations);
  }

  /** The id is a part of the statement. */
  private readDocument(
    table: string,
    id: '?' | 'last_insert_rowid()',
    parameters: SqlParameters,
    withRelations?: boolean,
  ): Observable<StoredDocument | never[] | undefined> {
    const sql = onceForSchema(`${table} ${id} ${!!withRelations}`, () =>
      getQuerySQL({ table, withRelations }, `${table}.xxx_id = ${id}`),
    );
    return this.executer.executeSelectQuery(sql, true, parameters).pipe(
      map(({ documents, error }) => {
        if (error) {
          console.error('Error in select query: ', error);
          return [];
        }
        const rows = documents ? [documents as SqlRow] : [];
        return (
          withRelations ? this.convertRows(rows) : (rows as unknown[] as StoredDocument[])
        )[0];
      }),
    );
  }

  /** Emits every document of the table. Fails when the read fails, since some act on what is missing. */
  getAllDocuments(
    table: string,
    withRelations?: boolean,
    includeDeleted?: boolean,
  ): Observable<StoredDocument[]> {
    return this.findDocuments({ table, withRelations, includeDeleted });
  }

  /** Emits the documents that match. A read that the database refuses is logged and gives none. */
  getFilterDocuments(
    table: string,
    filters: DocumentFilter[],
    sorts: DocumentSort[],
    context: object,
    withRelations?: boolean,
    limit?: number | null,
    includeDeleted?: boolean,
  ): Observable<StoredDocument[]> {
    const query = { table, filters, sorts, context, withRelations, limit, includeDeleted };
    return this.findDocuments(query).pipe(
      catchError((error) => {
        if (error instanceof FailedRead) {
          console.error('Error in select query: ', error.message);
          return of([]);
        }
        throw error;
      }),
    );
  }

  /** Emits the documents that match. Fails when the database refuses the read. */
  findDocuments(query: DocumentQuery): Observable<StoredDocument[]> {
    const { filters = [], context = {}, limit } = query;
    checkList(filters, 'filters should be an array');
    const split = splitFilters(filters);
    return this.getFilterDocumentsSQL(query, split).pipe(
      switchMap(({ sql, parameters }) => this.executer.executeSelectQuery(sql, false, parameters)),
      map(({ documents = [], error }) => {
        if (error) {
          throw new FailedRead(getMessage(error));
        }
        return this.convertRows(documents);
      }),
      switchMap((documents) =>
        this.filterService.filterDocument(documents, split.loopFilters, context),
      ),
      map((documents) => (limit ? documents.slice(0, limit) : documents)),
    );
  }

  /** Emits the statement that reads the documents, once the values of its conditions are known. */
  getFilterDocumentsSQL(
    query: DocumentQuery,
    { sqlFilters, loopFilters }: SplitFilters,
  ): Observable<SqlStatement> {
    return defer(() => {
      const isLive = { key: 'xxx_deleted', value: 0 };
      const filters = query.includeDeleted === false ? [...sqlFilters, isLive] : sqlFilters;
      return getWhereFilters(query.table, filters, query.context ?? {});
    }).pipe(
      map((conditions) => {
        // Filters that take the document in hand come later, and may drop any of those read.
        const limit = loopFilters.length === 0 && query.limit ? [query.limit] : [];
        const condition = conditions.map(({ sql }) => sql).join(' AND ');
        return {
          sql: getQuerySQL(query, condition, limit.length > 0),
          parameters: [...conditions.flatMap(({ values }) => values), ...limit],
        };
      }),
    );
  }

  private insertRow(
    table: string,
    document: DocumentRecord,
    notes: SqlStatement[],
  ): Observable<WriteResult> {
    document[StaticConfig.getUniqKey(table)] ||= DEFAULT_API_KEY_VALUE;
    const { sql, parameters } = getInsertStatement(table, [document]);
    // Statements run in the order of their calls, so the document can be asked for in the same breath.
    return forkJoin([
      this.executer.executeInsertQuery(table, parameters, document, sql, notes),
      this.readDocument(table, 'last_insert_rowid()', [], true),
    ]).pipe(map(([{ id, error }, stored]) => reportDocument(table, id, error, stored)));
  }

  private updateRow(
    table: string,
    id: number,
    { sql, parameters }: WriteStatement,
    notes = [forgetUnfinished(table, id)],
  ): Observable<WriteResult> {
    return forkJoin([
      this.executer.executeUpdateQuery(table, parameters, { xxx_id: id }, sql, notes),
      this.getDocumentWithId(table, id, true),
    ]).pipe(map(([{ error }, stored]) => reportDocument(table, id, error, stored)));
  }

  /** Converts the rows as far as possible. */
  private convertRows(rows: SqlRow[]): StoredDocument[] {
    try {
      this.converter.transformRows(rows);
    } catch (error) {
      console.error('Error during transformRows', error);
    }
    return rows as unknown[] as StoredDocument[];
  }

  private insertBatchByBatch(
    table: string,
    documents: DocumentRecord[],
    inserts: WriteStatement[],
  ): Observable<WriteResult> {
    return from(inserts).pipe(
      concatMap(({ sql, parameters }) =>
        this.executer.executeMultipleInsertQuery(table, parameters, sql),
      ),
      toArray(),
      map((results) => {
        const counts = results.map(({ rows }) => rows);
        return reportRows(documents, counts, results.find(({ error }) => error)?.error);
      }),
    );
  }
}

function getBatchInserts(table: string, documents: DocumentRecord[]): WriteStatement[] {
  if (!isCutOnWeb(documents)) {
    return getInsertStatements(table, documents);
  }
  console.log(WEB_LIMIT_MESSAGE);
  return getInsertStatements(table, documents.slice(0, WEB_DOCUMENT_LIMIT));
}

function isCutOnWeb({ length }: DocumentRecord[]): boolean {
  return Config.IS_WEB && length > WEB_DOCUMENT_LIMIT;
}

function getChanges(results: SqlWriteResult[]): number[] {
  return results.map(({ changes }) => changes);
}

/** Tells what became of the write of one document, given how it is stored now. */
function reportDocument(
  table: string,
  id: number | undefined,
  error: unknown,
  document: StoredDocument | never[] | undefined,
): WriteResult {
  if (error) {
    console.error('Error in insert query: ', error);
    return { result: 'error', message: getMessage(error), document: [] };
  }
  return document
    ? { result: 'success', message: '', document }
    : { result: 'error', message: `${table} holds no document ${id}`, document: [] };
}

/** Tells how many of the documents were written, given how many each statement wrote. */
function reportRows(documents: DocumentRecord[], counts: number[], error?: unknown): WriteResult {
  const rows = counts.reduce((sum, count) => sum + count, 0);
  if (error) {
    console.error('Error in insert query: ', error);
    return { result: 'error', message: getMessage(error), rows };
  }
  return { result: 'success', message: isCutOnWeb(documents) ? WEB_LIMIT_MESSAGE : '', rows };
}

function checkList(value: unknown, message: string): void {
  if (!Array.isArray(value)) {
    throw new Error(message);
  }
}

function getMessage(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
