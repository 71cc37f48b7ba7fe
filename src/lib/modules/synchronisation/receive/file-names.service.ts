import { inject, Injectable } from '@angular/core';
import type { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { getFields } from '#lib/storage/database/table-columns';
import type { LocalFile } from '#lib/storage/files/media-value';
import { ArrivalService } from '#lib/synchronisation/exchanges/arrival.service';
import { ExchangeService } from '#lib/synchronisation/exchanges/exchange.service';
import {
  getNamingStatements,
  readFileNames,
} from '#lib/synchronisation/exchanges/thumbnail-statements';
import { getOwnFile, getPath, getWebName, isHeld } from '#lib/synchronisation/plan/file-names';
import type { FileNames, MixedEntry } from '#lib/synchronisation/plan/file-names';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import { SyncOrganizerService } from '#lib/synchronisation/plan/sync-organizer.service';
import type { SyncPlan } from '#lib/synchronisation/plan/sync-plan';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { SyncDownloaderService } from './sync-downloader.service';

/** Of a table with more documents, the next synchronisation tells what has become of changes: nobody should wait for that. */
const MOST_LOOKED_THROUGH = 3000;

/** Knows what the back end calls the files of this device, so that they stay when others change a document. */
@Injectable({ providedIn: 'root' })
export class FileNamesService {
  private readonly downloaderService = inject(SyncDownloaderService);
  private readonly arrivalService = inject(ArrivalService);
  private readonly exchangeService = inject(ExchangeService);
  private readonly organizerService = inject(SyncOrganizerService);
  /** The tables whose files are called as before when they have left again, each with its database. */
  private readonly lastingNames = new Set<string>();

  /** The names of the files that rows of one table hold. */
  async read({ database }: SyncRun, rows: readonly StoredDocument[]): Promise<FileNames> {
    if (rows.length === 0) {
      return new Map();
    }
    const table = rows[0].xxx_table;
    const uniqKey = StaticConfig.getUniqKey(table);
    return readFileNames(
      database,
      table,
      rows.map((row) => row[uniqKey]),
    );
  }

  /** Learns the names from documents of which both sides hold the same version. */
  async learn(run: SyncRun, { tablesOrder, elementsUpToDate }: SyncPlan): Promise<void> {
    for (const table of tablesOrder) {
      const elements = elementsUpToDate[table].filter(({ elementFromDb }) =>
        hasFiles(elementFromDb),
      );
      const names = await this.read(
        run,
        elements.map(({ elementFromDb }) => elementFromDb),
      );
      const uniqKey = StaticConfig.getUniqKey(table);
      const versions = elements.map(({ elementFromDb, elementFromWeb }) => ({
        key: elementFromDb[uniqKey],
        here: elementFromDb,
        there: elementFromWeb,
      }));
      await run.database.transaction(getNamingStatements(table, versions, names));
    }
  }

  /**
   * Looks once more at what has just left. Somebody else may have replaced a change meanwhile, without knowing it: then it
   * leaves again. And by the next synchronisation nobody could tell any more which of the files are which.
   */
  async learnFromSent(run: SyncRun, plan: SyncPlan): Promise<void> {
    for (const table of plan.tablesOrder) {
      const sent = [...plan.elementsToCreateOnWeb[table], ...plan.elementsToUpdateOnWeb[table]]
        .map(({ elementFromDb }) => elementFromDb)
        .filter(hasFiles);
      const names = await this.read(run, sent);
      const isKnown =
        sent.length === 0 ||
        (this.lastingNames.has(`${run.database.name} ${table}`) &&
          findHeldFiles(sent).every((file) => names.get(file)));
      const changed = plan.elementsToUpdateOnWeb[table].map(({ elementFromDb }) => elementFromDb);
      const isQuick = plan.elementsUpToDate[table].length < MOST_LOOKED_THROUGH;
      if (!isKnown || (changed.length > 0 && isQuick)) {
        await run.findOut(() => this.lookAgain(run, table, [...sent, ...changed], names));
      }
    }
    run.check();
  }

  private async lookAgain(
    run: SyncRun,
    table: string,
    sent: readonly StoredDocument[],
    names: FileNames,
  ): Promise<void> {
    const settings = run.sync.tables.find(({ name }) => name === table);
    const response = await this.downloaderService.pull(run, table);
    const pulledTables = { [table]: { table: settings as SyncTable, response } };
    this.noteLasting(run, table, sent, names, response.documents);
    const schema = StaticConfig.databaseManager.tables[table];
    const localIds = sent.map(({ xxx_id }) => xxx_id);
    const readRows = async () =>
      this.exchangeService.toLocalRows(await this.exchangeService.read(run, schema, localIds));
    let rows = await readRows();
    if (await this.arrivalService.recognize(run, rows, response.documents, true)) {
      // Where somebody else's version took the place of ours, its files are others.
      rows = await readRows();
    }
    if (sent.some(hasFiles)) {
      const plan = this.organizerService.organize(
        pulledTables,
        { [table]: rows },
        [table],
        run.sync,
      );
      await this.learn(run, plan);
    }
  }

  /** Some back ends give a file a new name each time. Only files that had one before tell. */
  private noteLasting(
    { database }: SyncRun,
    table: string,
    sent: readonly StoredDocument[],
    names: FileNames,
    webDocuments: readonly DocumentRecord[],
  ): void {
    const namesBefore = findHeldFiles(sent).flatMap((file) => names.get(file) || []);
    if (namesBefore.length === 0) {
      return;
    }
    const namesNow = new Set(
      webDocuments.flatMap((document) =>
        readAllMedia(table, document).map((entry) => getPath(getWebName(entry))),
      ),
    );
    if (namesBefore.every((name) => namesNow.has(getPath(name)))) {
      this.lastingNames.add(`${database.name} ${table}`);
    }
  }
}

/** Whether the document holds a picture or a video that came from here. */
function hasFiles(document: StoredDocument): boolean {
  return findHeldFiles([document]).length > 0;
}

/** The files that stand for the pictures and videos that came from here. */
function findHeldFiles(documents: readonly StoredDocument[]): string[] {
  return documents
    .flatMap((document) => readAllMedia(document.xxx_table, document))
    .filter(isHeld)
    .map((entry) => getOwnFile(entry) ?? '');
}

function readAllMedia(table: string, document: DocumentRecord): MixedEntry[] {
  return getMediaFields(getFields(table)).flatMap(({ name }) =>
    readMediaEntries<LocalFile | string>(document[name]),
  );
}
