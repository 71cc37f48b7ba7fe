import { inject, Injectable } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { ArrivalService } from '#lib/synchronisation/exchanges/arrival.service';
import { ExchangeService } from '#lib/synchronisation/exchanges/exchange.service';
import type { LeavingRow } from '#lib/synchronisation/exchanges/exchange.service';
import { SyncDownloaderService } from '#lib/synchronisation/receive/sync-downloader.service';
import { isRefusal, RefusedDocuments } from '#lib/synchronisation/report/refused-documents';
import { SyncError } from '#lib/synchronisation/report/sync-error';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { PrepareDocumentService } from './prepare-document.service';

/** How many documents are read and noted together before they leave. */
const BATCH_SIZE = 100;

export interface LeavingDocument extends LeavingRow {
  /** What the back end is sent, with the names of files that are still to be loaded. */
  copy: DocumentRecord;
}

/** Sees documents off to the back end. */
@Injectable({ providedIn: 'root' })
export class LeavingDocumentsService {
  private readonly downloaderService = inject(SyncDownloaderService);
  private readonly arrivalService = inject(ArrivalService);
  private readonly exchangeService = inject(ExchangeService);
  private readonly prepareDocumentService = inject(PrepareDocumentService);
  private readonly report = inject(SyncReportService);

  /**
   * Sends the documents side by side, a few at a time, as their rows are now: the user may have changed
   * them since they were planned, and documents that they relate to have got their keys. One that the back
   * end refuses doesn't hold up the others. Then it fails. Those of a table that is only fetched stay here.
   */
  async sendAll(
    run: SyncRun,
    table: string,
    documents: readonly StoredDocument[],
    send: (document: LeavingDocument) => Promise<unknown>,
  ): Promise<void> {
    if (documents.length > 0 && isOnlyFetched(run, table)) {
      const error = new Error(`Nobody takes the ${documents.length} changed documents of ${table}`);
      this.report.addError('download', new SyncError(error, table, true));
      return;
    }
    const refused: StoredDocument[] = [];
    let reason: unknown;
    const sending = run.forEach(this.getAllReady(run, table, documents), async (document) => {
      try {
        await send(document);
      } catch (error) {
        const isRefused = isRefusal(error);
        await this.exchangeService
          .noteFailed(run, table, document.row, isRefused)
          .catch(() => null);
        if (!isRefused) {
          throw error;
        }
        refused.push(document.row);
        reason ??= error;
      }
      this.report.addDone(1);
    });
    await sending.catch(async (error: unknown) => {
      await this.findArrived(run, table);
      throw error;
    });
    if (refused.length > 0) {
      throw new RefusedDocuments(refused, reason);
    }
  }

  /** Documents may have arrived although their requests failed. That can only be told until somebody changes them. */
  private findArrived(run: SyncRun, table: string): Promise<void> {
    const schema = StaticConfig.databaseManager.tables[table];
    return run.findOut(async () => {
      const { documents } = await this.downloaderService.pull(run, table);
      const rows = this.exchangeService.toLocalRows(await this.exchangeService.read(run, schema));
      await this.arrivalService.recognize(run, rows, documents, true);
    });
  }

  /** While some documents leave, the next ones get ready. */
  private async *getAllReady(
    run: SyncRun,
    table: string,
    documents: readonly StoredDocument[],
  ): AsyncGenerator<LeavingDocument> {
    const getReady = (start: number) => {
      const batch = this.getReady(run, table, documents.slice(start, start + BATCH_SIZE));
      batch.catch((error: unknown) => run.fail(error));
      return batch;
    };
    let next = getReady(0);
    try {
      for (let start = 0; start < documents.length; start += BATCH_SIZE) {
        const leaving = await next;
        next = getReady(start + BATCH_SIZE);
        yield* leaving;
      }
    } finally {
      await next.catch(() => null);
    }
  }

  private async getReady(
    run: SyncRun,
    table: string,
    documents: readonly StoredDocument[],
  ): Promise<LeavingDocument[]> {
    if (documents.length === 0) {
      return [];
    }
    const rows = await this.exchangeService.dateAndRead(run, table, documents);
    const leaving = rows.map((row) => ({
      ...row,
      // The back end may know again what it got before, if it is the same.
      copy: row.lost
        ? this.exchangeService.repeat(row.lost)
        : this.prepareDocumentService.prepareForUpload(row.row),
    }));
    await this.exchangeService.noteLeaving(run, table, leaving);
    return leaving;
  }
}

/** Whether the project names no place for the documents of a table, neither for new nor for changed ones. */
function isOnlyFetched({ sync }: SyncRun, table: string): boolean {
  const settings = sync.tables.find(({ name }) => name === table);
  const { postUrl, postSuffix, putUrl, putSuffix } = settings ?? {};
  return !postUrl && !postSuffix && !putUrl && !putSuffix;
}
