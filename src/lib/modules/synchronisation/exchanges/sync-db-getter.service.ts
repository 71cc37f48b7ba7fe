import { inject, Injectable } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { nextTask } from '#lib/shared/utils/next-task';
import type { PulledTable } from '#lib/synchronisation/plan/sync-organizer.service';
import { SyncError } from '#lib/synchronisation/report/sync-error';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { ArrivalService } from './arrival.service';
import { ExchangeService } from './exchange.service';
import type { LocalRows, StoredRows } from './exchange.service';
import { MergeService } from './merge.service';
import { wakeFields } from './wake-fields';

/** Reads the tables of the local database that a synchronisation compares. */
@Injectable({ providedIn: 'root' })
export class SyncDbGetterService {
  private readonly arrivalService = inject(ArrivalService);
  private readonly exchangeService = inject(ExchangeService);
  private readonly mergeService = inject(MergeService);
  private readonly report = inject(SyncReportService);

  /**
   * Answers the tables as they can be compared with what the back end has given. Before that, documents are
   * recognised whose keys never came, and rows brought up to date that both sides have changed.
   */
  async getAll(
    names: readonly string[],
    run: SyncRun,
    pulledTables: Partial<Record<string, PulledTable>>,
    storedTables: StoredRows[],
    ids?: ReadonlyMap<string, number[]>,
  ): Promise<Record<string, LocalRows>> {
    await nextTask();
    const readAgain = async () => this.toLocalTables(await this.readAll(names, run, ids));
    const recognize: ChangeRows = (...values) => this.arrivalService.recognize(run, ...values);
    const merge: ChangeRows = (...values) => this.mergeService.merge(run, ...values);
    const wake: ChangeRows = (...values) => wakeFields(run, ...values, !ids);
    let localTables = this.toLocalTables(storedTables);
    if (await changeAll(localTables, pulledTables, wake)) {
      localTables = await readAgain();
    }
    if (await changeAll(localTables, pulledTables, recognize)) {
      localTables = await readAgain();
    }
    // What the user changes meanwhile is merged again.
    while (await changeAll(localTables, pulledTables, merge)) {
      localTables = await readAgain();
    }
    return localTables;
  }

  /** Reads tables, whole or only the rows with the given ids. One that can't be read is noted and left out. */
  async readAll(
    names: readonly string[],
    run: SyncRun,
    ids?: ReadonlyMap<string, number[]>,
  ): Promise<StoredRows[]> {
    const storedTables: StoredRows[] = [];
    const tables = Object.values(StaticConfig.databaseManager.tables);
    for (const table of tables.filter(({ name }) => names.includes(name))) {
      run.check();
      this.report.startTable('getDocs', table.name);
      try {
        storedTables.push(await this.exchangeService.read(run, table, ids?.get(table.name)));
        this.report.endTable('getDocs', table.name);
      } catch (error) {
        console.warn('Error during getting ', error);
        this.report.addError('getting', new SyncError(error, table.name));
      }
    }
    return storedTables;
  }

  private toLocalTables(storedTables: StoredRows[]): Record<string, LocalRows> {
    return Object.fromEntries(
      storedTables.map((rows) => [rows.table.name, this.exchangeService.toLocalRows(rows)]),
    );
  }
}

/** Answers whether any row was changed. */
type ChangeRows = (rows: LocalRows, webDocuments: readonly DocumentRecord[]) => Promise<boolean>;

async function changeAll(
  localTables: Record<string, LocalRows>,
  pulledTables: Partial<Record<string, PulledTable>>,
  change: ChangeRows,
): Promise<boolean> {
  let isAnyChanged = false;
  for (const [name, rows] of Object.entries(localTables)) {
    const documents = pulledTables[name]?.response.documents;
    if (documents && (await change(rows, documents))) {
      isAnyChanged = true;
    }
  }
  return isAnyChanged;
}
