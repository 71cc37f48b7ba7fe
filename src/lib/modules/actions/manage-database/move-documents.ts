/*
 * Copies the documents of the loaded project from an older database into the one called newName
 * and then clears the older one away. run carries out the work in a copy of the current workplace,
 * moveFrom decides between a full move and mere clearing, and both ways end in removeTables. The
 * tables are dropped after the copy has succeeded, so a failure before that leaves the documents
 * where they were, for the next start to try again.
 */
import { concatMap, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { Workplace } from '#lib/config-management/model/state/workplace';
import type { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import type { SqlDatabase } from '#platform';
import { copyDocuments } from './copy-documents';
import { dropTables, getOlderTables, readOlderDocuments } from './older-database';

/** Hears how far the move is. */
interface MoveLog {
  writeMigrationLog(message: string): void;
}

/** Moves the documents that an older version of the application kept in a database of another name. */
export class DocumentMove {
  constructor(
    private readonly database: DatabaseSQLService,
    private readonly newName: string,
    private readonly log: MoveLog,
  ) {}

  /** Nobody else works in the older database meanwhile. */
  run(oldName: string): Observable<unknown> {
    return Workplace.current.copy(true).follow(this.moveFrom(oldName));
  }

  private moveFrom(oldName: string): Observable<unknown> {
    // A database without tables of the project can remain when an earlier run dropped them but
    // could not delete it. Then there is nothing to copy, and removeTables takes up the deletion
    // again.
    return this.database
      .initializeDataBase(oldName)
      .pipe(
        concatMap((older) =>
          getOlderTables(older).pipe(
            concatMap(({ own, hasMigrations }) =>
              own.length > 0 ? this.moveDocuments(older, hasMigrations) : this.removeTables(older),
            ),
          ),
        ),
      );
  }

  private moveDocuments(older: SqlDatabase, hasMigrations: boolean): Observable<unknown> {
    console.log('migrateFromOldDBName', older.name, '->', this.newName);
    this.log.writeMigrationLog('Table Main exist, start Migrating tables');
    // A column that was renamed since has to arrive under its new name.
    const updated: Observable<unknown> = hasMigrations ? this.database.updateSchema() : of(null);
    // The order matters: the older schema is updated before its rows are read, and the new
    // database is migrated before it receives them, so the columns of both sides fit together.
    return updated.pipe(
      concatMap(() => readOlderDocuments(older)),
      tap(({ rows }) =>
        rows.forEach(({ length }, table) =>
          this.log.writeMigrationLog(`getting all docs from ${table} done (${length})`),
        ),
      ),
      concatMap((documents) =>
        this.database.initAndMigrate(this.newName).pipe(
          concatMap(() => this.database.initializeDataBase(this.newName)),
          concatMap((target) => copyDocuments(documents, target)),
        ),
      ),
      tap((reports) =>
        reports.forEach((report) =>
          this.log.writeMigrationLog(`writing all docs done ${JSON.stringify(report)}`),
        ),
      ),
      concatMap(() => this.removeTables(older)),
      tap(() => this.log.writeMigrationLog('migrateFromOldDBName done')),
    );
  }

  /** Other projects may still have documents in the same database. */
  private removeTables(older: SqlDatabase): Observable<unknown> {
    // Lists the tables afresh, after any schema update, and drops those of the project in one
    // transaction: either all go or none.
    return getOlderTables(older).pipe(
      concatMap(({ own, others }) =>
        dropTables(older, own).pipe(
          tap(() => {
            // With no tables of other projects left, the database holds at most internal ones,
            // whose names start with xxx or sqlite_, and can go as a whole.
            if (others.length === 0) {
              this.database.dbDelete(older.name);
            }
          }),
        ),
      ),
    );
  }
}
