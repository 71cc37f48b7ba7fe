/*
 * Writes the documents that the plan lists for creation into the local database, table by table.
 * Those without files go first, in portions. For the others the files are downloaded, and finished
 * documents gather in groups that are stored while further downloads go on. Both ways end in
 * createDocuments, which writes a group and its thumbnails in one transaction.
 */
import { inject, Injectable } from '@angular/core';
import { TimeStampService } from '#lib/actions/framework/http/time-stamp.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { getFields, sqlName } from '#lib/storage/database/table-columns';
import { getCreationStatements } from '#lib/synchronisation/exchanges/exchange-statements';
import { getThumbnailStatements } from '#lib/synchronisation/exchanges/thumbnail-statements';
import { countFiles } from '#lib/synchronisation/plan/count-files';
import type { ElementToCreateLocaly, SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { Groups } from '#lib/synchronisation/send/groups';
import { prepareRelations } from './prepare-relations';
import { SyncDownloadFileService } from './sync-download-file.service';
import { MOST_FILES, takePortions } from './take-portions';

/** Stores the documents that only the back end had. */
@Injectable({ providedIn: 'root' })
export class CreateLocalyService {
  private readonly downloadFileService = inject(SyncDownloadFileService);
  private readonly timeStampService = inject(TimeStampService);
  private readonly report = inject(SyncReportService);

  async createAll(plan: SyncPlan, run: SyncRun): Promise<void> {
    await this.report.eachTable('executeLocCreate', plan.tablesOrder, async (table) => {
      const elements = plan.elementsToCreateLocaly[table];
      // Files may take minutes, and people want to begin: what has none is there first.
      const withoutFiles = elements.filter((element) => countFiles(element) === 0);
      // A portion is stored before the next one is looked up, so the lookup already sees the rows
      // of the earlier portions.
      for (const portion of takePortions(withoutFiles)) {
        await this.createDocuments(run, table, await this.removeKnown(run, table, portion));
      }
      // Equal lengths mean that no document of the table has files.
      if (withoutFiles.length < elements.length) {
        const withFiles = elements.filter((element) => countFiles(element) > 0);
        await this.createWithFiles(run, table, await this.removeKnown(run, table, withFiles));
      }
    });
  }

  /** While some documents are stored, the files of the next ones come. */
  private async createWithFiles(
    run: SyncRun,
    table: string,
    elements: readonly ElementToCreateLocaly[],
  ): Promise<void> {
    const incomplete = new Set<ElementToCreateLocaly>();
    // Downloads may end in another order than they began: if the third document is ready before
    // the first, sorting by place puts them right again, though only within their group.
    const places = new Map(elements.map((element, place) => [element, place]));
    const getPlace = (element: ElementToCreateLocaly) => Number(places.get(element));
    const fetched = new Groups<ElementToCreateLocaly>(
      MOST_FILES,
      (group) => {
        // Lists that nobody sorts show them as they are stored.
        group.sort((one, other) => getPlace(one) - getPlace(other));
        return this.createDocuments(run, table, group, incomplete);
      },
      (error) => run.fail(error),
    );
    try {
      await run.forEach(elements, async (element) => {
        const [lacking] = await this.downloadFileService.downloadAll(run, [element]);
        // The mark has to be set before the element joins the group, because storing the group
        // reads it.
        if (lacking) {
          incomplete.add(lacking);
        }
        // Documents weigh as much as they have files, so a few with many pictures fill a group as
        // well as many with one.
        fetched.add(element, countFiles(element));
      });
    } finally {
      // Also after a failed download, the documents that are already complete are still stored,
      // and no group is left running behind the caller's back.
      await fetched.done();
    }
    // An error while storing a group goes to run.fail and not to this loop, so the run is asked
    // once more after the last group.
    run.check();
  }

  /** A document that was sent a second time may have got the key of one that the plan took for another. */
  private async removeKnown(
    run: SyncRun,
    table: string,
    elements: ElementToCreateLocaly[],
  ): Promise<ElementToCreateLocaly[]> {
    const uniqKey = sqlName(StaticConfig.getUniqKey(table));
    const rows = await run.database.select(
      `SELECT ${uniqKey} AS key FROM ${sqlName(table)} WHERE ${uniqKey} IN (SELECT value FROM json_each(?))`,
      [JSON.stringify(elements.map(({ elementFromWeb }) => elementFromWeb[uniqKey]))],
    );
    const known = new Set<unknown>(rows.map(({ key }) => key));
    return elements.filter(({ elementFromWeb }) => !known.has(elementFromWeb[uniqKey]));
  }

  private async createDocuments(
    run: SyncRun,
    table: string,
    elements: ElementToCreateLocaly[],
    incomplete: ReadonlySet<ElementToCreateLocaly> = new Set(),
  ): Promise<void> {
    run.check();
    const fields = getFields(table);
    const documents = elements.map(({ elementFromWeb }) => elementFromWeb);
    // This works on the plan's own objects and must come before the statements are built from
    // them.
    documents.forEach((document) => prepareRelations(fields, document));
    const clockDelta = this.timeStampService.toDeviceTime(0);
    const uniqKey = StaticConfig.getUniqKey(table);
    // The set is searched by the element itself, not by its key, so it must hold the very objects
    // of the plan.
    const incompleteKeys = elements
      .filter((element) => incomplete.has(element))
      .map(({ elementFromWeb }) => elementFromWeb[uniqKey]);
    // Elements for which no thumbnails were noted add nothing here.
    const withThumbnails = elements.flatMap(({ elementFromWeb, thumbnails }) =>
      thumbnails ? [{ key: elementFromWeb[uniqKey], thumbnails }] : [],
    );
    // One transaction keeps a document from being stored without the notes on its thumbnails. The
    // report counts only afterwards, so a group that fails isn't counted.
    await run.database.transaction([
      ...getCreationStatements(table, documents, clockDelta, incompleteKeys),
      ...getThumbnailStatements(table, withThumbnails),
    ]);
    this.report.addCreateLocaly(table, documents.length);
  }
}
