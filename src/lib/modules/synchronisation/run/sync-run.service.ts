/*
 * Takes a synchronisation from its credentials to an ActionReport. The entry method starts the
 * report, lets the private steps evaluate the credentials, choose the tables, sign in and exchange
 * the data, then logs the outcome and turns a thrown error into an error result. A SyncRun made on
 * the way carries the client, the database and the check for a changed user or project to the
 * services that do the exchange. Failures of single tables gather in the shared report service,
 * which must be started before the exchange and stopped before it is read.
 */
import { inject, Injectable } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import type { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import type { Credentials } from '#lib/actions/framework/http/headers.service';
import { HeadersService } from '#lib/actions/framework/http/headers.service';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { TIMERS } from '#lib/shared/timers';
import { nextTask } from '#lib/shared/utils/next-task';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { lacksKey } from '#lib/storage/database/table-columns';
import { SyncDbGetterService } from '#lib/synchronisation/exchanges/sync-db-getter.service';
import { SyncOrganizerService } from '#lib/synchronisation/plan/sync-organizer.service';
import { SyncDownloaderService } from '#lib/synchronisation/receive/sync-downloader.service';
import { SyncGlobalService } from '#lib/synchronisation/receive/sync-global.service';
import { RefusedDocuments } from '#lib/synchronisation/report/refused-documents';
import { SyncError } from '#lib/synchronisation/report/sync-error';
import { syncFailures } from '#lib/synchronisation/report/sync-failures';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import { tellIncompleteTables } from '#lib/synchronisation/report/tell-incomplete-tables';
import { QueryService } from '#variant/actions/framework/http/query.service';
import { LogWriter } from '#variant/shared/log/log-writer';
import { SQLExecuterService } from '#variant/storage/database/sql-executer.service';
import { Addresses } from './addresses';
import { DamagedDatabaseService } from './damaged-database.service';
import { readValue } from './read-value';
import { SyncExecuterService } from './sync-executer.service';
import { SyncOneElementService } from './sync-one-element.service';
import { SyncRun } from './sync-run';

/** Carries out a synchronisation from its start to its report. */
@Injectable({ providedIn: 'root' })
export class SyncRunService {
  private readonly evalService = inject(EvalService);
  private readonly queryService = inject(QueryService);
  private readonly headersService = inject(HeadersService);
  private readonly executer = inject(SQLExecuterService);
  private readonly downloaderService = inject(SyncDownloaderService);
  private readonly dbGetterService = inject(SyncDbGetterService);
  private readonly organizerService = inject(SyncOrganizerService);
  private readonly executerService = inject(SyncExecuterService);
  private readonly oneElementService = inject(SyncOneElementService);
  private readonly globalService = inject(SyncGlobalService);
  private readonly damagedDatabase = inject(DamagedDatabaseService);
  private readonly report = inject(SyncReportService);
  private readonly translateService = inject(TranslateService);

  /** What goes wrong stands in the report. */
  async run(
    sync: Synchronization,
    isStopped: () => boolean,
    isOfUser: () => boolean,
  ): Promise<ActionReport> {
    this.report.start(sync);
    let errorMessages: string[] = [];
    let isDamaged = false;
    try {
      await this.synchronize(sync, isStopped, isOfUser);
    } catch (error) {
      console.error('Error during sync', error);
      this.report.addError('global', error);
      errorMessages = [getMessage(error)];
      // Asked while the error is at hand, but acted on only after the report is stopped and
      // logged, so the failed attempt leaves its own log entry even if a second one follows.
      isDamaged = await this.damagedDatabase.isCauseOf(error);
    }
    this.report.stop();
    console.log('sync report', this.report.getReport());
    this.writeLog();
    this.tellDesigner(sync);
    // The offer is made only for a damaged database. If it is accepted, everything starts again
    // with a new report, and the caller gets the result of the new attempt instead of the error
    // messages gathered here.
    if (isDamaged && (await this.damagedDatabase.offerNewOne())) {
      return this.run(sync, isStopped, isOfUser);
    }
    if (errorMessages.length > 0) {
      return new ActionReport({ action: sync, result: 'error', errorMessages });
    }
    tellIncompleteTables(this.report.getTableFailures(), this.translateService);
    return new ActionReport({ action: sync, result: 'success', errorMessages });
  }

  private async synchronize(
    sync: Synchronization,
    isStopped: () => boolean,
    isOfUser: () => boolean,
  ): Promise<void> {
    const { database } = this.executer;
    const credentials = {
      userName: await this.evaluate(sync.username),
      password: await this.evaluate(sync.password),
    };
    const findChange = this.watch(sync, credentials.userName, isStopped, isOfUser);
    const selection = sync.syncOneElement
      ? await this.oneElementService.select(sync, database)
      : undefined;
    // Without a selection, the enabled tables remain. With one, enabled global tables remain, and
    // so does each table the selection names, even a disabled one: if it names A, a disabled A
    // stays while an enabled B that is not global drops out.
    const tables = withoutDismissed(sync.tables).filter(
      ({ name, enabled, globalSync }) =>
        (enabled && (globalSync || !selection)) || selection?.ids.has(name ?? ''),
    );
    const run = new SyncRun({
      sync,
      database,
      addresses: await Addresses.find(tables, sync, selection ?? {}),
      query: await this.signIn(credentials, findChange),
      findChange,
    });
    // Both works run side by side, and a failure of one is thrown only when the other has ended
    // too. Nothing of this run is therefore still writing to the report when it is stopped.
    await run.all([
      selection
        ? this.oneElementService.launchOneDocument(selection, run)
        : this.launchFullTables(tables, run),
      this.globalService.launchGlobal(run),
    ]);
    // Download errors are gathered in the report without ending the run. If tables were chosen and
    // none came through, the first of these errors becomes the failure of the whole run.
    if (tables.length > 0 && !run.hasExchanged) {
      throw this.report.getReport().globalData.errors.download[0];
    }
  }

  private async launchFullTables(tables: readonly SyncTable[], run: SyncRun): Promise<void> {
    // Global tables are left out because the global service handles them beside this method.
    const allNames = tables.flatMap(({ name, globalSync }) => (name && !globalSync ? [name] : []));
    const names = allNames.filter((name) => !lacksKey(name));
    // The device reads its own rows while the back end answers.
    const [pulledTables, storedTables] = await run.all([
      this.downloaderService.downloadAll(names, run),
      this.dbGetterService.readAll(names, run),
    ]);
    this.damagedDatabase.checkReading(storedTables);
    // A table without its key column is neither downloaded nor read. It gets an error of its own
    // in the report, and the other tables go on.
    for (const name of allNames.filter(lacksKey)) {
      const error = new Error(`${name} has no column ${StaticConfig.getUniqKey(name)} for its key`);
      this.report.addError('download', new SyncError(error, name, true));
    }
    this.report.endPhaseOfAll('downloadDocs');
    const localTables = await this.dbGetterService.getAll(names, run, pulledTables, storedTables);
    this.report.endPhaseOfAll('getDocs');
    await nextTask();
    // The user or project may have changed during the pause. This throws before a plan is made
    // from rows that no longer belong to the current one.
    run.check();
    const plan = this.organizerService.organize(pulledTables, localTables, names, run.sync);
    this.report.endOrganize(plan);
    await nextTask();
    await this.executerService.execute(plan, run);
  }

  /** The client for the requests of the run. Whoever signs in meanwhile changes nothing for them. */
  private async signIn(
    credentials: Credentials,
    findChange: () => string | undefined,
  ): Promise<QueryService> {
    const query = this.queryService.withCredentials(credentials);
    if (this.headersService.isCognitoAuth()) {
      // The SyncRun does not exist yet, as it needs the client made here, so the change is looked
      // for directly. No await lies between this check and the creation of the token.
      const change = findChange();
      if (change) {
        throw new Error(change);
      }
      query.cloudToken = this.headersService.createCloudToken(credentials);
      // Waiting for the first value makes a refused sign-in fail here, before any table is asked
      // for.
      await firstValueFrom(query.cloudToken);
    }
    return query;
  }

  private async evaluate(expression: string | null): Promise<string> {
    const values = this.evalService.evaluate<string>(expression ?? '');
    if (!values) {
      throw new Error(`The credentials cannot be evaluated: ${expression}`);
    }
    // Numbers become text, so 42 gives "42", and a missing value does not turn into the word
    // "null".
    return String((await readValue(values)) ?? '');
  }

  /** Finds out when the run must end, lest it reach the data of the next user or project. */
  private watch(
    { username }: Synchronization,
    userName: string,
    isStopped: () => boolean,
    isOfUser: () => boolean,
  ): () => string | undefined {
    const { database } = this.executer;
    const { config } = StaticConfig;
    // Counting starts now, so the expression is first evaluated again when TIMERS.userCheck has
    // passed. Until then the name counts as unchanged.
    let askedAt = Date.now();
    const isSameUser = () => {
      // The expression may take its time, and this is asked for every document.
      if (Date.now() - askedAt < TIMERS.userCheck) {
        return true;
      }
      // A differing name is told once and then not again until the period is over.
      // SyncRun.checkOwner keeps it as the failure of the run, so later checks still fail.
      askedAt = Date.now();
      // Only a value that arrives during the subscribe call counts, as the subscription ends at
      // once. If none does, the name of the run stays in place and the user counts as the same.
      let current: unknown = userName;
      this.evalService
        .evaluate(username ?? '')
        ?.subscribe((value) => (current = value))
        .unsubscribe();
      // Converted in the same way as in evaluate, or else a numeric name would never equal its
      // text.
      return String(current ?? '') === userName;
    };
    return () => {
      // The configuration is compared by identity, so a reloaded one ends the run even with equal
      // content.
      if (isStopped() || StaticConfig.config !== config) {
        return 'The project was closed during the synchronisation';
      }
      // The name comes last, so that its expression is evaluated only when the cheaper comparisons
      // have found no change.
      if (this.executer.database !== database || !isOfUser() || !isSameUser()) {
        return 'The user has changed during the synchronisation';
      }
      return undefined;
    };
  }

  /** A table that failed does not make a failure of the run, but may need another configuration. */
  private tellDesigner({ id }: Synchronization): void {
    const { download, getting, global } = this.report.getReport().globalData.errors;
    // Equal texts are kept once, with global ones first: A under global and A and B under download
    // give the two lines A and B.
    const messages = new Set([...global, ...download, ...getting].map(explain));
    syncFailures.next(messages.size > 0 ? `${id} : ${[...messages].join('\n')}` : '');
  }

  /** Failures of single tables and files stand in the entry too. */
  private writeLog(): void {
    const log = this.report.getDistantLogReport();
    // A single failed table is enough for "Sync with error", even where the run itself returns a
    // success.
    const isFaultless = Object.values(log.errors).every(({ length }) => length === 0);
    LogWriter.writeLog('Synchro', isFaultless ? 'Successful Sync' : 'Sync with error', log);
  }
}

/** Failed requests have a message, too, but are no errors. */
function getMessage(error: unknown): string {
  if (error instanceof RefusedDocuments) {
    return error.messageForUser;
  }
  // A thrown text has no message and stands for itself, and null gives "null" instead of failing
  // here.
  return (error as Partial<Error> | null)?.message ?? String(error);
}

/** With the beginning of what the back end answered: it may say what to do. */
function explain(failure: unknown): string {
  const { error: answer } = (failure ?? {}) as { error?: unknown };
  // Only an answer in text form is added: of 500 characters, the first 200 follow the message. A
  // parsed object is left out.
  return typeof answer === 'string'
    ? `${getMessage(failure)} ${answer.slice(0, 200)}`
    : getMessage(failure);
}
