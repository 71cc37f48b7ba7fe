import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { getFields } from '#lib/storage/database/table-columns';
import { ExchangeService } from '#lib/synchronisation/exchanges/exchange.service';
import { lacksFiles } from '#lib/synchronisation/plan/file-names';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import type { ElementToUpdateOnWeb, SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { SyncError } from '#lib/synchronisation/report/sync-error';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { pickChangedFields } from './changed-fields';
import { Groups } from './groups';
import { LeavingDocumentsService } from './leaving-documents.service';
import { nameFields } from './named-fields';
import { RemovedPicturesService } from './removed-pictures.service';
import { SyncUploadFileService } from './sync-upload-file.service';

/** The answer of a back end that doesn't know a key. */
const UNKNOWN = 404;

/** Each note waits for the disk. */
const NOTED_TOGETHER = 100;

/** Sends changed documents to the back end. */
@Injectable({ providedIn: 'root' })
export class UpdateOnWebService {
  private readonly exchangeService = inject(ExchangeService);
  private readonly leavingDocuments = inject(LeavingDocumentsService);
  private readonly removedPictures = inject(RemovedPicturesService);
  private readonly uploadFileService = inject(SyncUploadFileService);
  private readonly report = inject(SyncReportService);
  /** The changed documents of which the user knows that they stay here. */
  private readonly told = new Set<string>();

  async updateAll(plan: SyncPlan, run: SyncRun): Promise<void> {
    await this.report.eachTable('executeWebUpdate', plan.tablesOrder, (table) =>
      this.updateElementsForTable(plan, run, table),
    );
  }

  private async updateElementsForTable(plan: SyncPlan, run: SyncRun, table: string): Promise<void> {
    const elements = this.leaveOutUnseen(run, table, plan.elementsToUpdateOnWeb[table]);
    const documents = elements.map(({ elementFromDb }) => elementFromDb);
    const elementsById = new Map(
      elements.map((element) => [element.elementFromDb.xxx_id, element]),
    );
    const uniqKey = StaticConfig.getUniqKey(table);
    // While the database notes what has arrived, the next documents leave. What a crash keeps it from noting,
    // the next run finds out.
    const received = new Groups<StoredDocument>(
      NOTED_TOGETHER,
      (rows) => this.exchangeService.noteReceived(run, table, rows),
      (error) => run.fail(error),
    );
    try {
      await this.exchangeService.keepVersionsBefore(run, table, elements);
      await this.leavingDocuments.sendAll(run, table, documents, async ({ row, copy }) => {
        const url = run.addresses.get(table, 'put');
        const key = row[uniqKey] as string | number;
        const { elementFromWeb: web = {}, versionBefore } = elementsById.get(row.xxx_id) ?? {};
        if (versionBefore) {
          if (await this.sendChanges(run, table, row, copy, versionBefore)) {
            received.add(row);
          }
          return;
        }
        const isSent = await this.removedPictures.sendComplete(run, table, copy, web, async () => {
          await this.uploadFileService.uploadAllFiles(table, copy);
          // An empty field sends nothing, like one that only a newer configuration has.
          const document = run.tablesWithFields.has(table)
            ? await nameFields(run, row, copy)
            : copy;
          await firstValueFrom(run.query.putMultipart(url, key, document));
        });
        if (isSent) {
          received.add(row);
        }
      });
    } finally {
      await received.done();
    }
    run.check();
  }

  /**
   * Whole, a document that the back end doesn't show would take the place of what others have made of it. Where no fields
   * are asked for, it stays here, and its user is told once.
   */
  private leaveOutUnseen(
    run: SyncRun,
    table: string,
    elements: ElementToUpdateOnWeb[],
  ): ElementToUpdateOnWeb[] {
    const unseen = run.tablesWithFields.has(table)
      ? []
      : elements.filter(({ versionBefore }) => versionBefore);
    this.tellStaying(
      run,
      table,
      unseen.map(({ elementFromDb }) => elementFromDb),
    );
    return elements.filter((element) => !unseen.includes(element));
  }

  private tellStaying({ database }: SyncRun, table: string, rows: StoredDocument[]): void {
    const names = rows.map(({ xxx_id }) => `${database.name} ${table} ${xxx_id}`);
    if (names.some((name) => !this.told.has(name))) {
      names.forEach((name) => this.told.add(name));
      const error = new Error(`The back end doesn't show changed documents of ${table}`);
      this.report.addError('download', new SyncError(error, table, true));
    }
  }

  /**
   * Sends what has changed of a document that the back end doesn't show, or all of it to one that doesn't know it any more,
   * as after a backup was restored. Answers whether it has taken that.
   */
  private async sendChanges(
    run: SyncRun,
    table: string,
    row: StoredDocument,
    copy: DocumentRecord,
    versionBefore: DocumentRecord,
  ): Promise<boolean> {
    const changes = pickChangedFields(getFields(table), versionBefore, copy);
    if (!changes) {
      return true;
    }
    const url = run.addresses.get(table, 'put');
    const key = row[StaticConfig.getUniqKey(table)] as string | number;
    // Others may have changed the rest later than this was.
    const xxx_last_update = Math.max(row.xxx_last_update, Math.round(run.startedAt / 1000));
    // Without pictures that others have, it would take them from there.
    const isComplete = !getMediaFields(getFields(table)).some(({ name }) =>
      readMediaEntries<never>(copy[name]).some(lacksFiles),
    );
    for (const document of [{ ...changes, xxx_last_update }, ...(isComplete ? [copy] : [])]) {
      await this.uploadFileService.uploadAllFiles(table, document);
      try {
        await firstValueFrom(run.query.putMultipart(url, key, document));
        return true;
      } catch (error) {
        if ((error as { status?: number }).status !== UNKNOWN) {
          throw error;
        }
      }
    }
    this.tellStaying(run, table, [row]);
    await this.exchangeService.noteFailed(run, table, row, true);
    return false;
  }
}
