/*
 * Narrows a synchronisation down to one document. `select` evaluates the path of the action and
 * collects, by table, the local ids of that document and of the new ones that it links to.
 * `launchOneDocument` takes this selection, fetches both sides of those tables, cuts the downloads
 * down to the selected documents and leaves the rest to the organizer and the executer. What
 * passes between the two methods is the selection alone; the service keeps no state of its own.
 */
import { inject, Injectable } from '@angular/core';
import type { Synchronization } from '#lib/actions/synchronization/synchronization.action';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { getLocalLink, sqlName } from '#lib/storage/database/table-columns';
import { SyncDbGetterService } from '#lib/synchronisation/exchanges/sync-db-getter.service';
import { SyncOrganizerService } from '#lib/synchronisation/plan/sync-organizer.service';
import type { PulledTable } from '#lib/synchronisation/plan/sync-organizer.service';
import { SyncDownloaderService } from '#lib/synchronisation/receive/sync-downloader.service';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SqlDatabase } from '#platform';
import { DamagedDatabaseService } from './damaged-database.service';
import { readValue } from './read-value';
import { SyncExecuterService } from './sync-executer.service';
import type { SyncRun } from './sync-run';

/** One document, and the new ones that it relates to. */
export interface Selection {
  document: StoredDocument;
  /** The local ids by table. The table of the document comes last. */
  ids: Map<string, number[]>;
}

/** Synchronises one document with the new ones that it relates to, and nothing else. */
@Injectable({ providedIn: 'root' })
export class SyncOneElementService {
  private readonly downloaderService = inject(SyncDownloaderService);
  private readonly dbGetterService = inject(SyncDbGetterService);
  private readonly organizerService = inject(SyncOrganizerService);
  private readonly executerService = inject(SyncExecuterService);
  private readonly damagedDatabase = inject(DamagedDatabaseService);
  private readonly report = inject(SyncReportService);

  /** Finds the document that the action names. Fails when it names none. */
  async select(sync: Synchronization, database: SqlDatabase | null): Promise<Selection> {
    // An unset path stays falsy and ends in the error below, as does a table that the
    // configuration doesn't know.
    const document = sync.obsOneElementPath && (await readValue(sync.obsOneElementPath));
    const table = document?.xxx_table;
    if (!database || typeof table !== 'string' || !StaticConfig.databaseManager.tables[table]) {
      throw new Error(`There is no document to synchronise: "${sync.oneElementPath}" gives none`);
    }
    const selected = document as StoredDocument;
    const ids = await this.getRelatedDocs(selected, database);
    // A document may link to its own table, so ids found there are kept: visit 5 with a link to
    // the new visit 3 gives [3, 5].
    ids.set(table, [...(ids.get(table) ?? []), selected.xxx_id]);
    return { document: selected, ids };
  }

  async launchOneDocument({ ids }: Selection, run: SyncRun): Promise<void> {
    const tables = [...ids.keys()];
    console.log('relatedTables', tables);
    try {
      // The ids go to the local read but not to the download, which may therefore bring more than
      // the selection.
      const [pulledTables, storedTables] = await run.all([
        this.downloaderService.downloadAll(tables, run),
        this.dbGetterService.readAll(tables, run, ids),
      ]);
      // One table without a download stops the run here, before anything is planned or sent.
      const missing = tables.find((table) => !pulledTables[table]);
      if (missing) {
        throw new Error(
          `No data downloaded for table ${missing}, maybe your need to add the table in sync`,
        );
      }
      this.damagedDatabase.checkReading(storedTables);
      this.report.endPhaseOfAll('downloadDocs');
      // Needs the results of both reads above, so it can't run beside them.
      const localTables = await this.dbGetterService.getAll(
        tables,
        run,
        pulledTables,
        storedTables,
        ids,
      );
      this.report.endPhaseOfAll('getDocs');
      // Changes the pulled tables in place, so it has to come before `organize`, which would
      // otherwise plan for documents outside the selection.
      for (const [table, { documents }] of Object.entries(localTables)) {
        this.extractDocumentsFromDl(table, documents, pulledTables[table]);
      }
      const plan = this.organizerService.organize(pulledTables, localTables, tables, run.sync);
      this.report.endOrganize(plan);
      await this.executerService.execute(plan, run);
    } catch (error) {
      console.error('Error during one doc sync', error);
      throw error;
    }
  }

  /** The documents that the back end doesn't know yet and that the document links to, live ones only. */
  private async getRelatedDocs(
    document: StoredDocument,
    database: SqlDatabase,
  ): Promise<Map<string, number[]>> {
    const ids = new Map<string, number[]>();
    for (const { name, relation } of StaticConfig.getRelations(document.xxx_table)) {
      const localId = document[getLocalLink(name)];
      // Without a key but with a local id, the link points to a row that the back end has yet to
      // receive. With both at their defaults the link is empty, and with a key the related
      // document is known there already; neither case needs a query.
      const isNew = document[name] === DEFAULT_API_KEY_VALUE && localId !== DEFAULT_LOCAL_KEY_VALUE;
      const table = relation?.dbName ?? '';
      const rows = isNew
        ? await database.select(
            `SELECT xxx_id FROM ${sqlName(table)} WHERE xxx_id = ? AND xxx_deleted = 0`,
            [localId],
          )
        : [];
      // A deleted or vanished row adds nothing, and the document is then synchronised without it.
      if (rows.length > 0) {
        ids.set(table, [...(ids.get(table) ?? []), Number(localId)]);
      }
    }
    return ids;
  }

  /** Leaves of a table only what both sides hold of the selection. */
  private extractDocumentsFromDl(
    table: string,
    documents: DocumentRecord[],
    { response }: PulledTable,
  ): void {
    const uniqKey = StaticConfig.getUniqKey(table);
    const keys = new Set(documents.map((document) => document[uniqKey]));
    // With the local keys 1 and -1 and the downloaded keys 1, 2 and 3, only 1 stays.
    response.documents = response.documents.filter((document) => keys.has(document[uniqKey]));
  }
}
