import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { catchError, filter, from, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Newcomer } from '#lib/config-management/model/state/newcomer';
import { Workplace } from '#lib/config-management/model/state/workplace';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import type { SqlDatabase, SqlParameters, SqlRow, SqlStatement, SqlWriteResult } from '#platform';

/** What a read gave: the rows, or the row that was asked for; none when there is none. */
export interface SelectResult<Documents> {
  documents?: Documents;
  error?: unknown;
}

export interface InsertResult {
  /** The new `xxx_id`. */
  id?: number;
  error?: unknown;
}

export interface MultipleInsertResult {
  /** How many rows were inserted. */
  rows: number;
  error?: unknown;
}

export interface UpdateResult {
  id?: number;
  error?: unknown;
}

export interface DocumentWithId {
  xxx_id?: number;
}

/**
 * Runs SQL on the open database of the project. A statement starts when its operation is called; the
 * stream gives the result once and completes.
 */
export abstract class SQLExecuterCommon {
  private wantedName = '';
  /** Whose database it is. */
  private projectCode: string | null = null;

  constructor() {
    Workplace.leaveDatabase();
    StaticConfig.configLoading
      ?.pipe(
        filter((state) => state === 'configLoaded'),
        takeUntilDestroyed(),
      )
      .subscribe({
        next: () => this.leaveOtherProject(),
        // What starts next has none open.
        complete: () => (StaticConfig.currentDbName = undefined),
      });
  }

  /** The one in which the code works that runs now. */
  get database(): SqlDatabase | null {
    return Workplace.current.database;
  }

  /** Emits null for no statement. */
  abstract executeDeleteQuery(query: string | null): Observable<unknown>;

  /** Emits the rows that the statement gave, or null for a statement that is left out. */
  abstract executeStructureQuery(
    query: string | null,
    parameters?: SqlParameters,
  ): Observable<SqlRow[] | null>;

  /** Runs the statements one after the other, up to the first that fails. */
  abstract executeStructureQueries(queries: (string | null)[]): Observable<(SqlRow[] | null)[]>;

  abstract getMigrationTableIdSQL(): string;

  /**
   * Opens the database, or makes it when there is none, and uses it from then on. Fails when another
   * one was asked for meanwhile: that one is in use, and may belong to another user. The run that came too late
   * writes nothing there.
   */
  initializeDataBase(name: string): Observable<SqlDatabase> {
    const workplace = Workplace.current;
    if (workplace.opensForAll) {
      this.wantedName = name;
      this.projectCode = StaticConfig.configCode;
    }
    const { obstacle } = platform.databases;
    if (obstacle) {
      // The pages open all the same, and would take what nobody keeps.
      const text = StaticServiceAccessor.getService('translateService').instant(obstacle) as string;
      platform.device.showToast(text, TIMERS.storageToast);
    }
    return from(
      platform.databases.open(name).then(
        (database) => {
          const isOvertaken = workplace.opensForAll && this.wantedName !== name;
          workplace.openDatabase(database, workplace.opensForAll && !isOvertaken);
          if (isOvertaken) {
            throw new Error(
              `The database ${name} is not used: ${this.wantedName} was opened since`,
            );
          }
          Newcomer.settle(workplace);
          return database;
        },
        (error: unknown) => {
          if (
            workplace.opensForAll &&
            this.wantedName === name &&
            workplace.database?.name !== name
          ) {
            // It may be that of the user before.
            workplace.leaveDatabase();
          }
          throw error;
        },
      ),
    );
  }

  executeSelectQuery(
    query: string,
    isSingleRow: true,
    parameters?: SqlParameters,
  ): Observable<SelectResult<SqlRow | never[]>>;
  executeSelectQuery(
    query: string,
    isSingleRow?: false,
    parameters?: SqlParameters,
  ): Observable<SelectResult<SqlRow[]>>;
  executeSelectQuery(
    query: string,
    isSingleRow = false,
    parameters: SqlParameters = [],
  ): Observable<SelectResult<SqlRow | SqlRow[]>> {
    return this.perform((database) => database.select(query, parameters)).pipe(
      map((rows) => {
        if (!isSingleRow) {
          return { documents: rows };
        }
        return rows.length > 0 ? { documents: rows[0] } : {};
      }),
      catchError((error) => {
        this.reportFailure('select', query);
        return of({ documents: [], error });
      }),
    );
  }

  /** Inserts a row and, with it, what is noted about it; emits its new local id. */
  executeInsertQuery(
    tableName: string,
    parameters: SqlParameters,
    document: object,
    query: string,
    notes: SqlStatement[] = [],
  ): Observable<InsertResult> {
    return this.write({ sql: query, parameters }, notes).pipe(
      map(({ lastInsertId }) => ({ id: lastInsertId })),
      catchError((error) => {
        this.reportFailure('insert from queue', query);
        return of({ error });
      }),
    );
  }

  /** Updates a row and, with it, what is noted about it. */
  executeUpdateQuery(
    tableName: string,
    parameters: SqlParameters,
    document: DocumentWithId,
    query: string,
    notes: SqlStatement[] = [],
  ): Observable<UpdateResult> {
    return this.write({ sql: query, parameters }, notes).pipe(
      map(() => ({ id: document.xxx_id })),
      catchError((error) => {
        this.reportFailure('update', query);
        return of({ error });
      }),
    );
  }

  executeMultipleInsertQuery(
    tableName: string,
    parameters: SqlParameters,
    query: string,
  ): Observable<MultipleInsertResult> {
    return this.perform((database) => database.run(query, parameters)).pipe(
      map(({ changes }) => ({ rows: changes })),
      catchError((error) => {
        this.reportFailure('multiple insert', query);
        return of({ rows: 0, error });
      }),
    );
  }

  /** Runs all statements or, when one fails, none; then the stream fails. */
  executeTransaction(statements: SqlStatement[]): Observable<SqlWriteResult[]> {
    return this.perform((database) => database.transaction(statements));
  }

  getIdSQL(): string {
    return 'PRIMARY KEY AUTOINCREMENT';
  }

  getIfNotExist(): string {
    return 'IF NOT EXISTS';
  }

  /** A project without a database must not work in that of the last one. */
  private leaveOtherProject(): void {
    if (!this.wantedName || StaticConfig.configCode === this.projectCode) {
      return;
    }
    this.wantedName = '';
    Workplace.leaveDatabase();
    StaticConfig.currentDbName = undefined;
    platform.databases.closeAll().catch((error) => console.error('A database stays open', error));
  }

  private write(statement: SqlStatement, notes: SqlStatement[]): Observable<SqlWriteResult> {
    return notes.length === 0
      ? this.perform((database) => database.run(statement.sql, statement.parameters))
      : this.perform((database) => database.transaction([statement, ...notes])).pipe(
          map(([result]) => result),
        );
  }

  /** Hands work to the open database now, and tells how it ends. */
  protected perform<Result>(work: (database: SqlDatabase) => Promise<Result>): Observable<Result> {
    const { database } = this;
    if (!database) {
      throw new Error('Database is not instanciated');
    }
    return from(work(database));
  }

  /** The answer for a statement that is not run. */
  protected skip(): Observable<null> {
    return from(Promise.resolve(null));
  }

  protected abstract reportFailure(kind: string, query: string): void;
}
