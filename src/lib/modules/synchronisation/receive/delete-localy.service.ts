/*
 * Goes through the tables in the order of the plan and, where the settings of the run ask for it,
 * turns the rows that the plan has chosen into statements that run in one transaction per table.
 */
import { inject, Injectable } from '@angular/core';
import { getDeletionStatements } from '#lib/synchronisation/exchanges/exchange-statements';
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';

/** Deletes the documents that the back end gives no more, in tables that are set so. */
@Injectable({ providedIn: 'root' })
export class DeleteLocalyService {
  private readonly report = inject(SyncReportService);

  async deleteAll(plan: SyncPlan, run: SyncRun): Promise<void> {
    await this.report.eachTable('executeLocDelete', plan.tablesOrder, async (table) => {
      // A table without settings in this run counts as not set so, and keeps its rows.
      const settings = run.sync.tables.find(({ name }) => name === table);
      if (settings?.deleteMissingElements) {
        run.check();
        await this.deleteDocuments(plan, run, table);
      }
    });
  }

  private async deleteDocuments(plan: SyncPlan, run: SyncRun, table: string): Promise<void> {
    // Rows that already bear the mark 1 are passed over. One element may give several statements,
    // hence the flat list.
    const statements = plan.elementsToDeleteLocaly[table]
      .filter(({ elementFromDb }) => elementFromDb.xxx_deleted !== 1)
      .flatMap(({ elementFromDb, changes }) =>
        getDeletionStatements(table, elementFromDb.xxx_id, changes),
      );
    if (statements.length > 0) {
      await run.database.transaction(statements);
    }
  }
}
