/*
 * Adapts the shared SQL runner to the browser, where a missing database gives a failed stream
 * instead of a thrown error. Reads, writes and deletes catch that failure, log it and emit it as
 * an error result; structure statements and transactions pass it on to the subscriber.
 */
import { Injectable } from '@angular/core';
import { catchError, concatMap, from, map, of, toArray } from 'rxjs';
import type { Observable } from 'rxjs';
import type { SqlDatabase, SqlParameters, SqlRow } from '#platform';
import { SQLExecuterCommon } from './sql-executer.service.common';

/** Runs SQL in the browser. */
@Injectable({ providedIn: 'root' })
export class SQLExecuterService extends SQLExecuterCommon {
  executeDeleteQuery(query: string): Observable<{ error?: unknown }> {
    // Success is an empty object, not the rows, so a caller has to look for error in it.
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
  ): Observable<Result> {
    // The shared version throws before it returns a stream, so a catchError piped after it would
    // never get to run.
    try {
      return super.perform(work);
    } catch (error) {
      return from(Promise.reject(error));
    }
  }

  protected reportFailure(kind: string, query: string): void {
    console.error(`error during executing ${kind} query`, query);
  }
}
