/*
 * Derives a database name from the loaded project and the user's name, moves in what older
 * databases still hold and leaves the result open. execute evaluates the name and gives it to
 * openDatabase, whose chain hands the database name from step to step: look it up, empty Main,
 * empty the database named without an instance, bring together those of the user's other names,
 * and open. A step starts when the one before has finished, and an error in any of them ends the
 * chain and becomes the error report of execute.
 */
import { catchError, concatMap, defaultIfEmpty, defer, from, last, map, of, take, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Config } from '#lib/shared/config';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { TIMERS } from '#lib/shared/timers';
import type { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { LogWriter } from '#variant/shared/log/log-writer';
import { platform } from '#platform';

/** Opens the database of the signed-in user, with the documents that older versions kept elsewhere. */
@DefinitionExtends('Action')
export class ManageDatabase extends Action {
  /** An expression that gives the name of the user. */
  @InheritableProperty()
  username!: string | null;

  /** Never fails: later actions can depend on the result. */
  override execute(): Observable<ActionReport> {
    // defer turns an error that getUsername throws at once into an error of the stream, where
    // catchError can reach it.
    return defer(() => this.getUsername()).pipe(
      concatMap((username) => this.openDatabase(username)),
      map(() => this.getSuccessReport()),
      catchError((error: unknown) => {
        console.error('Error', error);
        const errorMessages = String(error);
        return of(new ActionReport({ action: this, result: 'error', errorMessages }));
      }),
    );
  }

  /**
   * Different names can give the same result, as "a b" and "a.b" both become a_b. Whoever looks up
   * a user's database therefore needs the unformatted name as well.
   */
  formatName(name: string): string {
    return name.replace(/[^A-Za-z0-9]+/g, '_');
  }

  /** Moves the documents of the older database, if there is one, and emits the new name. */
  migrateFromOldDBName(oldName: string, newName: string): Observable<string> {
    if (!this.database.dbExists(oldName)) {
      return of(newName);
    }
    // The code for moving is loaded just when there is something to move. The action passes itself
    // as the log, so the move reports through writeMigrationLog.
    return from(import('./move-documents')).pipe(
      concatMap(({ DocumentMove }) => new DocumentMove(this.database, newName, this).run(oldName)),
      map(() => newName),
    );
  }

  writeMigrationLog(message: string): void {
    console.log(`MigrationFormOldDb - ${message}`);
    LogWriter.writeLog('OldDbImport', message);
    LogWriter.writeLocalLog('OldDbImport', message);
    if (Config.IS_MOBILE_NATIVE) {
      platform.device.showToast(message, TIMERS.importToast);
    }
  }

  override get className(): string {
    return 'ManageDatabase';
  }

  private get database(): DatabaseSQLService {
    return this.getService('databaseSQLService');
  }

  private getUsername(): Observable<string> {
    const names = this.getService('evalService').evaluate<string>(this.username ?? '');
    if (!names) {
      throw new Error(`The name of the user cannot be evaluated: ${this.username}`);
    }
    // take(1) ends a stream that would stay open and open another database with each new name. The
    // default keeps an empty stream from completing without any report.
    return names.pipe(take(1), defaultIfEmpty(''));
  }

  private openDatabase(username: string): Observable<unknown> {
    const { configCode, config } = StaticConfig;
    const instance = config.configInfo?.databaseInstanceName;
    if (!instance) {
      throw new Error('dbInstanceName should be defined');
    }
    const user = this.formatName(username);
    // Read before the chain runs, because opening the database changes currentDbName.
    const nameBefore = StaticConfig.currentDbName;
    return this.database.findUserDatabase(`TA_${configCode}_${instance}_${user}`, username).pipe(
      concatMap((name) => this.migrateFromOldDBName('Main', name)),
      concatMap((name) => {
        // The older format has no instance: for the project 1234 and the user ann it is
        // TA_1234_ann.
        const previousName = `TA_${configCode}_${user}`;
        console.log('previousNameFromat', previousName);
        // For a user "PROD_ann" it is the name of the database that the user "ann" works in now.
        const isOfAnotherUser = user.startsWith(`${instance}_`);
        return isOfAnotherUser ? of(name) : this.migrateFromOldDBName(previousName, name);
      }),
      concatMap((name) => this.bringTogether(username, name)),
      concatMap((name) => this.database.initAndMigrate(name).pipe(map(() => name))),
      tap((name) => {
        // The first opening and a return to the same database keep the history; a change of
        // database drops it, since its pages show another user's documents.
        if (nameBefore && nameBefore !== name) {
          this.getService('backButtonService').forgetVisits();
        }
      }),
    );
  }

  /** A project may have named the databases after what users typed before it took what the user pool calls them. */
  private bringTogether(username: string, name: string): Observable<string> {
    const { configCode, config } = StaticConfig;
    const otherNames = this.getService('authenticationService').getOtherNames(username);
    // The databases are moved one after the other. last passes the name on once, and its default
    // does so even when the user has no other names.
    return from(otherNames).pipe(
      concatMap((otherName) => {
        const older = `TA_${configCode}_${config.configInfo?.databaseInstanceName}_${this.formatName(otherName)}`;
        // Several names can share the formatted name, so its existence is just a first test;
        // findUserDatabase then gives the database that belongs to otherName.
        return this.database.dbExists(older)
          ? this.database
              .findUserDatabase(older, otherName)
              .pipe(concatMap((found) => this.migrateFromOldDBName(found, name)))
          : of(name);
      }),
      last(null, name),
    );
  }
}
