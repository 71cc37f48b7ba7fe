import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { KeyColumns } from '#lib/synchronisation/exchanges/exchange-statements';
import { ExchangeService } from '#lib/synchronisation/exchanges/exchange.service';
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { LeavingDocumentsService } from './leaving-documents.service';
import type { LeavingDocument } from './leaving-documents.service';

/** Sends new documents to the back end, and keeps the keys that it gives them. */
@Injectable({ providedIn: 'root' })
export class CreateOnWebService {
  private readonly exchangeService = inject(ExchangeService);
  private readonly leavingDocuments = inject(LeavingDocumentsService);
  private readonly report = inject(SyncReportService);

  /** Table by table, so that a document leaves with the keys of those that it relates to. */
  async postElementsAndUpdateDbWebId(plan: SyncPlan, run: SyncRun): Promise<void> {
    for (const table of plan.tablesOrder) {
      this.report.startTable('executeWebPost', table);
      await this.postElementsForTable(plan, run, table);
      this.report.endTable('executeWebPost', table);
    }
  }

  private async postElementsForTable(plan: SyncPlan, run: SyncRun, table: string): Promise<void> {
    const elements = plan.elementsToCreateOnWeb[table];
    if (elements.length > 0) {
      const columns = await this.exchangeService.findKeyColumns(run, table);
      const documents = elements.map(({ elementFromDb }) => elementFromDb);
      await this.leavingDocuments.sendAll(run, table, documents, (document) =>
        this.postDocument(run, table, document, columns),
      );
    }
  }

  private async postDocument(
    run: SyncRun,
    table: string,
    { row, copy }: LeavingDocument,
    columns: KeyColumns,
  ): Promise<void> {
    const url = run.addresses.get(table, 'post');
    const reply = await firstValueFrom(run.query.postMultipart<DocumentRecord | null>(url, copy));
    const { uniqKey } = columns;
    const key = reply?.[uniqKey];
    if (!key) {
      throw new Error(`Response to post on table ${table}, has not uniqKey (${uniqKey}) field`);
    }
    await this.exchangeService.storeKey(run, table, row, key, columns);
  }
}
