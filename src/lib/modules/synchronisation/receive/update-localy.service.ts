/*
 * Takes the planned updates of each table in portions: it fetches the files, merges the web
 * documents into their rows, and writes rows and thumbnails in one transaction. The steps share
 * the elements and change them in place. The download puts local files into elementFromWeb and
 * fills thumbnails, and prepareRelations reduces relations to keys, so both must run before
 * mergeDocuments reads the result. Portions are stored one after the other, since the time that
 * one takes sets the size of the next.
 */
import { inject, Injectable } from '@angular/core';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import { DEFAULT_API_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getFields, getLocalLink, isRelation } from '#lib/storage/database/table-columns';
import { getReplacementStatements } from '#lib/synchronisation/exchanges/exchange-statements';
import { getThumbnailStatements } from '#lib/synchronisation/exchanges/thumbnail-statements';
import { isDeleted } from '#lib/synchronisation/plan/compare-documents';
import type { ElementToUpdateLocaly, SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { prepareRelations } from './prepare-relations';
import { SyncDownloadFileService } from './sync-download-file.service';
import { takePortions } from './take-portions';

/** Brings documents up to date with the back end, but for those that the user has changed meanwhile. */
@Injectable({ providedIn: 'root' })
export class UpdateLocalyService {
  private readonly downloadFileService = inject(SyncDownloadFileService);
  private readonly timeStampService = inject(TimeStampService);
  private readonly report = inject(SyncReportService);

  async updateAll(plan: SyncPlan, run: SyncRun): Promise<void> {
    await this.report.eachTable('executeLocUpdate', plan.tablesOrder, async (table) => {
      for (const elements of takePortions(plan.elementsToUpdateLocaly[table])) {
        run.check();
        await this.updateDocuments(run, table, elements);
        this.report.addDone(elements.length);
      }
    });
  }

  private async updateDocuments(
    run: SyncRun,
    table: string,
    elements: ElementToUpdateLocaly[],
  ): Promise<void> {
    const incomplete = await this.downloadFileService.downloadAll(run, elements);
    const fields = getFields(table);
    const statements = elements.flatMap((element) => {
      prepareRelations(fields, element.elementFromWeb);
      // A time that is missing or 0 is passed on as null and not converted.
      const time = Number(element.elementFromWeb.xxx_last_update);
      return getReplacementStatements(table, mergeDocuments(fields, element), {
        webTime: time ? this.timeStampService.toBackEndMilliseconds(time) : null,
        changes: element.changes,
        isIncomplete: incomplete.has(element),
      });
    });
    const uniqKey = StaticConfig.getUniqKey(table);
    // An element without thumbnails still takes part, with an empty list.
    const thumbnails = elements.map(({ elementFromWeb, thumbnails = [] }) => ({
      key: elementFromWeb[uniqKey],
      thumbnails,
    }));
    await run.database.transaction([...statements, ...getThumbnailStatements(table, thumbnails)]);
  }
}

/** The row with what the back end says. What that doesn't name stays. */
export function mergeDocuments(
  fields: readonly TableField[],
  { elementFromDb, elementFromWeb, changes }: ElementToUpdateLocaly,
): DocumentRecord {
  const { xxx_id, xxx_table, xxx_last_update } = elementFromDb;
  // The order decides: the web document overrides the row, then the row's own id and table
  // override both. If the back end gives no time, that of the row stays.
  const document: DocumentRecord = {
    ...elementFromDb,
    ...elementFromWeb,
    xxx_id,
    xxx_table,
    xxx_last_update: elementFromWeb.xxx_last_update || xxx_last_update,
    xxx_deleted: isDeleted(elementFromWeb) ? 1 : 0,
  };
  // The local link of the row outlives the spread unless it is removed here. A key other than
  // DEFAULT_API_KEY_VALUE removes it, though an empty one does so only if changes isn't 0.
  for (const { name } of fields.filter(isRelation)) {
    const key = elementFromWeb[name];
    // A name that is present but undefined in the web document has overwritten the row's key in
    // the spread, so the key is put back.
    if (key === undefined) {
      document[name] = elementFromDb[name];
    } else if (Number(key) !== DEFAULT_API_KEY_VALUE && (key || changes !== 0)) {
      // A link that never left goes with the change that made it.
      delete document[getLocalLink(name)];
    }
  }
  return document;
}
