/*
 * Adapts the shared SQL runner to the phone. Structure and delete statements go through run and
 * emit the rows it gives, while null emits null without reaching the database. Structure
 * statements and transactions also leave out column drops. Nothing is logged by reportFailure, so
 * an error shows only in the result or the failed stream.
 */
import { Injectable } from '@angular/core';
import { concatMap, from, map, tap, toArray } from 'rxjs';
import type { Observable } from 'rxjs';
import type { SqlDatabase, SqlParameters, SqlRow, SqlStatement, SqlWriteResult } from '#platform';
import { SQLExecuterCommon } from './sql-executer.service.common';

/** Runs SQL on the phone. Without an open database every statement throws at once. */
@Injectable({ providedIn: 'root' })
export class SQLExecuterService extends SQLExecuterCommon {
  override initializeDataBase(name: string): Observable<SqlDatabase> {
    return super.initializeDataBase(name).pipe(
      tap({
        next: () => console.log('Db ', name, ' openend: ', 'Yes'),
        error: (error) => console.error('We failed to open database', error),
      }),
    );
  }

  executeDeleteQuery(query: string | null): Observable<SqlRow[] | null> {
    return query === null ? this.skip() : this.runForRows(query, []);
  }

  executeStructureQuery(
    query: string | null,
    parameters: SqlParameters = [],
  ): Observable<SqlRow[] | null> {
    return query === null || this.isLeftOut(query)
      ? this.skip()
      : this.runForRows(query, parameters);
  }

  executeStructureQueries(queries: (string | null)[]): Observable<(SqlRow[] | null)[]> {
    // concatMap starts a statement when the one before has completed, so a failure ends the run
    // and toArray emits nothing.
    return from(queries).pipe(
      concatMap((query) => {
        console.log('query', query);
        return this.executeStructureQuery(query);
      }),
      tap((result) => console.log('result', result)),
      toArray(),
    );
  }

  override executeTransaction(statements: SqlStatement[]): Observable<SqlWriteResult[]> {
    // Taken out before the transaction starts, so no null stands in for them as in
    // executeStructureQuery.
    return super.executeTransaction(statements.filter(({ sql }) => !this.isLeftOut(sql)));
  }

  getMigrationTableIdSQL(): string {
    return 'UNIQUE';
  }

  /** Columns are never dropped on the phone: such a statement counts as done. */
  private isLeftOut(query: string): boolean {
    // Matches these capitals anywhere in the text, and the whole statement is left out with
    // whatever else it does.
    return query.includes('DROP COLUMN');
  }

  private runForRows(query: string, parameters: SqlParameters): Observable<SqlRow[]> {
    return this.perform((database) => database.run(query, parameters)).pipe(
      map(({ rows }) => rows),
    );
  }

  /** The callers log the error that they are given. */
  protected reportFailure(): void {}
}
