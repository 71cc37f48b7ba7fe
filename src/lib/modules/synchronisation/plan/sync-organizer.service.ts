import { inject, Injectable } from '@angular/core';
import type { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { createTablePlan, organizeTable } from './organize-table';
import type { LocalTable } from './organize-table';
import type { SyncPlan, TablePlan } from './sync-plan';
import { getTablesOrder } from './table-order';

/** What the back end answers when it is asked for the documents of a table. */
export interface PullReply {
  documents: DocumentRecord[];
  /** The time of the back end, in seconds since 1970. */
  currentTimestamp?: number;
  /** Whether changed documents have to say which fields this device knows. Other back ends don't expect that. */
  asksForFields?: boolean;
  /** Whether documents were left out of it: then none can be said to be missing. */
  isPartial?: boolean;
}

export interface PulledTable {
  table: SyncTable;
  response: PullReply;
}

/** Plans what a synchronisation does from what both sides hold, and changes neither. */
@Injectable({ providedIn: 'root' })
export class SyncOrganizerService {
  private readonly evalService = inject(EvalService);

  /** A table of which one side is missing is left alone. */
  organize(
    pulledTables: Partial<Record<string, PulledTable>>,
    localTables: Partial<Record<string, LocalTable>>,
    tableNames: readonly string[],
    sync: Synchronization,
  ): SyncPlan {
    const tablesOrder = getTablesOrder(tableNames, StaticConfig.databaseManager.tables);
    const tablePlans = tablesOrder.map((name) => {
      const pulled = pulledTables[name];
      const local = localTables[name];
      if (!pulled || !local) {
        return createTablePlan();
      }
      const tablePlan = organizeTable(local, pulled.response.documents, {
        uniqKey: StaticConfig.getUniqKey(name),
        downloadPicturesAndThumbs: !!pulled.table.downloadPicturesAndThumbs,
        getMediaUrl: (file) => this.getMediaUrl(file, sync),
      });
      return pulled.response.isPartial ? { ...tablePlan, elementsToDeleteLocaly: [] } : tablePlan;
    });
    const collect = <List extends keyof TablePlan>(list: List): Record<string, TablePlan[List]> =>
      Object.fromEntries(tablesOrder.map((name, index) => [name, tablePlans[index][list]]));
    return {
      elementsToCreateLocaly: collect('elementsToCreateLocaly'),
      elementsToUpdateOnWeb: collect('elementsToUpdateOnWeb'),
      elementsToUpdateLocaly: collect('elementsToUpdateLocaly'),
      elementsToDeleteLocaly: collect('elementsToDeleteLocaly'),
      elementsToCreateOnWeb: collect('elementsToCreateOnWeb'),
      elementsUpToDate: collect('elementsUpToDate'),
      tablesOrder,
    };
  }

  /** The address of a file that the back end calls by this name; none when an expression gives none. */
  getMediaUrl(
    name: string,
    {
      mediaBaseUrl,
      mediaUrlTransform,
    }: Pick<Synchronization, 'mediaBaseUrl' | 'mediaUrlTransform'>,
  ): string | undefined {
    if (!mediaUrlTransform) {
      return (mediaBaseUrl ?? '') + name;
    }
    let url: string | undefined;
    this.evalService
      .evaluate<string>(mediaUrlTransform, { __originalUrl__: name })
      ?.subscribe((value) => (url = value))
      .unsubscribe();
    return url;
  }
}
