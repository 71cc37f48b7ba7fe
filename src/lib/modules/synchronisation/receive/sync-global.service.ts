/*
 * For each table that is enabled and marked globalSync, reads a stored time, sends it with the
 * request and stores the documents that come back. The time is kept in two forms, by the clock of
 * the back end and by that of the device, and is written only after the documents are stored. The
 * next run reads it again in getLastUpdate, so both ends must agree on what it means.
 */
import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { withoutDismissed } from '#lib/shared/utils/without-dismissed';
import { getFields } from '#lib/storage/database/table-columns';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import {
  getMirroredStatement,
  getMirrorStatements,
} from '#lib/synchronisation/exchanges/exchange-statements';
import type { PullReply } from '#lib/synchronisation/plan/sync-organizer.service';
import { SyncError } from '#lib/synchronisation/report/sync-error';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { prepareRelations } from './prepare-relations';
import { SyncDownloaderService } from './sync-downloader.service';

/** Replaces the tables that mirror those of the back end. */
@Injectable({ providedIn: 'root' })
export class SyncGlobalService {
  private readonly downloaderService = inject(SyncDownloaderService);
  private readonly updateStoreService = inject(UpdateStoreService);
  private readonly timeStampService = inject(TimeStampService);
  private readonly report = inject(SyncReportService);

  async launchGlobal(run: SyncRun): Promise<void> {
    const tables = withoutDismissed(run.sync.tables).filter(
      ({ enabled, globalSync }) => enabled && globalSync,
    );
    await run.forEach(tables, async ({ name }) => {
      const table = name as string;
      const { lastUpdate, hasRows } = await this.getLastUpdate(run, table);
      // Because parameters are given, the pull doesn't go through readKeys: keys are not converted
      // here, and documents without one are not left out.
      const reply = await this.downloaderService.donwloadOneTable(run, table, [
        { key: 'global_update', value: true },
        { key: 'local_document_update', value: lastUpdate },
      ]);
      run.check();
      // A null reply is a table that failed and was reported already, so it takes neither branch.
      if (reply && reply.documents.length > 0) {
        await this.storeDocuments(run, table, reply, hasRows);
      } else if (reply) {
        console.log(`no documents to create or update for table ${table}`);
      }
    });
  }

  /** The time that the back end compares with its own: when a row of the table has changed there. */
  async getLastUpdate(
    { database }: SyncRun,
    table: string,
  ): Promise<{ lastUpdate: number; hasRows: boolean }> {
    const [, { rows }] = await database.transaction(getMirrorStatements(table));
    const [row] = rows;
    // The recorded time of the back end wins. Without it the row's own time is converted, where a
    // missing one or 0 goes in as NaN.
    const lastUpdate =
      row?.webTime ?? this.timeStampService.toBackEndTime(Number(row?.rowTime || NaN));
    // A time that is no number is sent as 0. Later, hasRows chooses between updating and creating.
    return { lastUpdate: Number(lastUpdate) || 0, hasRows: !!row };
  }

  private async storeDocuments(
    run: SyncRun,
    table: string,
    { documents }: PullReply,
    hasRows: boolean,
  ): Promise<void> {
    const fields = getFields(table);
    documents.forEach((document) => prepareRelations(fields, document));
    const { result, message } = await firstValueFrom(
      hasRows
        ? this.updateStoreService.updateDocuments(table, documents)
        : this.updateStoreService.createDocuments(table, documents),
    );
    // Throwing here leaves the recorded time as it was, since that is written further down.
    if (result === 'error') {
      throw new Error(`The documents of ${table} could not be stored: ${message}`);
    }
    if (message) {
      // A browser keeps only so many.
      this.report.addError(
        'download',
        new SyncError(new Error(`${table}: ${message}`), table, true),
      );
    }
    // One document lends its time to the whole table: the first that isn't deleted. If all are
    // deleted, or that one has no time, the number is NaN or 0 and nothing is recorded.
    const live = documents.find((document) => !document.xxx_deleted);
    const rowTime = Number(live?.xxx_last_update);
    if (rowTime) {
      const webTime = this.timeStampService.toBackEndTime(rowTime);
      await run.database.transaction([getMirroredStatement(table, { webTime, rowTime })]);
    }
  }
}
