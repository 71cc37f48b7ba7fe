import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { StoredDocument } from '#lib/documents/document-types';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { ExchangeService } from '#lib/synchronisation/exchanges/exchange.service';
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { Groups } from './groups';
import { LeavingDocumentsService } from './leaving-documents.service';

/** Sends changed documents to the back end. */
@Injectable({ providedIn: 'root' })
export class UpdateOnWebService {
  private readonly exchangeService = inject(ExchangeService);
  private readonly leavingDocuments = inject(LeavingDocumentsService);
  private readonly report = inject(SyncReportService);

  async updateAll(plan: SyncPlan, run: SyncRun): Promise<void> {
    await this.report.eachTable('executeWebUpdate', plan.tablesOrder, (table) =>
      this.updateElementsForTable(plan, run, table),
    );
  }

  private async updateElementsForTable(plan: SyncPlan, run: SyncRun, table: string): Promise<void> {
    const documents = plan.elementsToUpdateOnWeb[table].map(({ elementFromDb }) => elementFromDb);
    const uniqKey = StaticConfig.getUniqKey(table);
    // While the database notes what has arrived, the next documents leave.
    const received = new Groups<StoredDocument>(
      (rows) => this.exchangeService.noteReceived(run, table, rows),
      (error) => run.fail(error),
    );
    try {
      await this.leavingDocuments.sendAll(run, table, documents, async ({ row, copy }) => {
        const url = run.addresses.get(table, 'put');
        await firstValueFrom(run.query.putMultipart(url, row[uniqKey] as string | number, copy));
        received.add(row);
      });
    } finally {
      await received.done();
    }
    run.check();
  }
}
