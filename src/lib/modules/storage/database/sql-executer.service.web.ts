import { Injectable } from '@angular/core';
import {
  AsyncSubject,
  catchError,
  concatMap,
  first,
  from,
  map,
  of,
  Subject,
  toArray,
  type Observable,
} from 'rxjs';
import type { SqlDatabase, SqlParameters, SqlRow } from '#platform';
import {
  SQLExecuterCommon,
  type DocumentWithId,
  type InsertResult,
  type UpdateResult,
} from './sql-executer.service.common';

const QUERY_NUMBERS = 1_000_000;

interface InsertRequest {
  /** The one that was open when the request was made. */
  database: SqlDatabase | null;
  tableName: string;
  values: SqlParameters;
  query: string;
  queryId: string;
}

interface QueuedInsertResult extends InsertResult {
  queryId: string;
}

/** Runs SQL in the browser. Single inserts wait for each other. */
@Injectable({ providedIn: 'root' })
export class SQLExecuterService extends SQLExecuterCommon {
  readonly insertQueue = new Subject<InsertRequest>();
  readonly insertResultQueue = new Subject<QueuedInsertResult>();
  private insertCount = 0;

  constructor() {
    super();
    this.insertQueue
      .pipe(concatMap((request) => this.insert(request)))
      .subscribe(this.insertResultQueue);
  }

  executeInsertQuery(
    tableName: string,
    values: SqlParameters,
    document: object,
    query: string,
  ): Observable<QueuedInsertResult> {
    const queryId = `${tableName}${this.insertCount++ % QUERY_NUMBERS}`;
    const result = new AsyncSubject<QueuedInsertResult>();
    this.insertResultQueue.pipe(first((answer) => answer.queryId === queryId)).subscribe(result);
    this.insertQueue.next({ database: this.database, tableName, values, query, queryId });
    return result;
  }

  executeUpdateQuery(
    tableName: string,
    parameters: SqlParameters,
    document: DocumentWithId,
    query: string,
  ): Observable<UpdateResult> {
    return this.perform((database) => database.run(query, parameters)).pipe(
      map(() => ({ id: document.xxx_id })),
      catchError((error) => {
        this.reportFailure('update', query);
        return of({ error });
      }),
    );
  }

  executeDeleteQuery(query: string): Observable<{ error?: unknown }> {
    return this.perform((database) => database.run(query)).pipe(
      map(() => ({})),
      catchError((error) => {
        this.reportFailure('delete', query);
        return of({ error });
      }),
    );
  }

  executeStructureQuery(
    query: string | null,
    parameters: SqlParameters = [],
  ): Observable<SqlRow[] | null> {
    return query === null
      ? this.skip()
      : this.perform((database) => database.run(query, parameters)).pipe(map(({ rows }) => rows));
  }

  executeStructureQueries(queries: (string | null)[]): Observable<(SqlRow[] | null)[]> {
    return from(queries).pipe(
      concatMap((query) => this.executeStructureQuery(query)),
      toArray(),
    );
  }

  getMigrationTableIdSQL(): string {
    return 'PRIMARY KEY';
  }

  /** Without an open database the stream fails; callers log that like any other failure. */
  protected override perform<Result>(
    work: (database: SqlDatabase) => Promise<Result>,
    database = this.database,
  ): Observable<Result> {
    try {
      return super.perform(work, database);
    } catch (error) {
      return from(Promise.reject(error));
    }
  }

  protected reportFailure(kind: string, query: string): void {
    console.error(`error during executing ${kind} query`, query);
  }

  private insert(request: InsertRequest): Observable<QueuedInsertResult> {
    const { database, query, queryId, values } = request;
    return this.perform((open) => open.run(query, values), database).pipe(
      map(({ lastInsertId }) => ({ id: lastInsertId, queryId })),
      catchError((error) => {
        console.error('error during executing insert from queue query', query);
        return of({ queryId, error });
      }),
    );
  }
}
