import { inject, Injectable } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getFields } from '#lib/storage/database/table-columns';
import type { LocalFile, MediaPart } from '#lib/storage/files/media-value';
import { getRowBeforeStatement } from '#lib/synchronisation/exchanges/exchange-statements';
import {
  getNotedThumbnailStatements,
  getSentPictureStatements,
} from '#lib/synchronisation/exchanges/thumbnail-statements';
import { findWebPath, getOwnFile, isHeld, lacksFiles } from '#lib/synchronisation/plan/file-names';
import type { FileNames, MixedEntry } from '#lib/synchronisation/plan/file-names';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import { findRemainingPictures } from '#lib/synchronisation/plan/remaining-pictures';
import { SyncOrganizerService } from '#lib/synchronisation/plan/sync-organizer.service';
import type { FetchedThumbnail, FileToDownload } from '#lib/synchronisation/plan/sync-plan';
import {
  isFinal,
  SyncDownloadFileService,
} from '#lib/synchronisation/receive/sync-download-file.service';
import { SyncError } from '#lib/synchronisation/report/sync-error';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlRow, SqlStatement } from '#platform';
import { FileManagerService } from '#variant/storage/files/file-manager.service';

/**
 * Sees to the lists of which this device lacks files. One in which the user has changed nothing stays here: some back
 * ends take each file for the one at its place in the list. Where he has removed one of several, the pictures that
 * remain are fetched and sent, since the back end leaves alone those for which no file comes.
 */
@Injectable({ providedIn: 'root' })
export class RemovedPicturesService {
  private readonly downloadFileService = inject(SyncDownloadFileService);
  private readonly organizerService = inject(SyncOrganizerService);
  private readonly fileManagerService = inject(FileManagerService);
  private readonly report = inject(SyncReportService);

  /**
   * Sends a document with all pictures that remain. Answers whether it has left: when one can't be fetched
   * now, the document waits for the next run.
   */
  async sendComplete(
    run: SyncRun,
    table: string,
    copy: DocumentRecord,
    web: DocumentRecord,
    send: () => Promise<unknown>,
  ): Promise<boolean> {
    const fetched: LocalFile[] = [];
    try {
      const notes = await this.complete(run, table, copy, web, fetched);
      if (!notes) {
        return false;
      }
      await send();
      if (notes.length > 0) {
        await run.database.transaction(notes);
      }
      return true;
    } finally {
      for (const file of fetched) {
        await lastValueFrom(this.fileManagerService.deleteFile(file)).catch(() => null);
      }
    }
  }

  /**
   * Adds the fetched files to the given ones, since nobody needs them once the document has left. Answers what is
   * to be noted then, or null when a picture could not be fetched.
   */
  private async complete(
    run: SyncRun,
    table: string,
    copy: DocumentRecord,
    web: DocumentRecord,
    fetched: LocalFile[],
  ): Promise<SqlStatement[] | null> {
    const fields = getMediaFields(getFields(table)).filter(({ name }) =>
      readMediaEntries<never>(copy[name]).some(lacksFiles),
    );
    if (fields.length === 0) {
      return [];
    }
    const key = copy[StaticConfig.getUniqKey(table)];
    const [, { rows }, rowBefore] = await run.database.transaction([
      ...getNotedThumbnailStatements(table, [key]),
      getRowBeforeStatement(table, Number(copy.xxx_id)),
    ]);
    const before = JSON.parse(String(rowBefore.rows[0]?.row ?? '{}')) as DocumentRecord;
    const notes: SqlStatement[] = [];
    const thumbnails = rows as SqlRow[] as unknown as FetchedThumbnail[];
    const names = new Map(thumbnails.map(({ fileName, picture }) => [fileName, picture]));
    for (const { name } of fields) {
      const entries = readMediaEntries<LocalFile | string>(copy[name]);
      if (isSameList(entries, readMediaEntries(before[name]), names)) {
        delete copy[name];
        continue;
      }
      const pictures = findRemainingPictures(
        entries,
        readMediaEntries(web[name]),
        thumbnails.filter(({ field }) => field === name),
        readMediaEntries(before[name]),
      );
      try {
        copy[name] = await this.fetchAll(run, table, name, entries, pictures, fetched);
        const taken = findOwnFiles(entries.filter(isHeld));
        const all = pictures.length > 0 ? findOwnFiles(entries) : undefined;
        notes.push(...getSentPictureStatements(table, key, name, { taken, all }));
      } catch (error) {
        run.check();
        console.warn('Error during downloading picture', error);
        const isWaiting = !isFinal(error);
        this.report.addError('downloadMedia', isWaiting ? new SyncError(error, table) : error);
        if (isWaiting) {
          return null;
        }
        // The back end keeps all pictures then, the removed one too.
      }
    }
    return notes;
  }

  /** Answers the entries with the files of the pictures and videos that are named. */
  private async fetchAll(
    run: SyncRun,
    table: string,
    field: string,
    entries: readonly MixedEntry[],
    pictures: readonly (string | undefined)[],
    fetched: LocalFile[],
  ): Promise<MixedEntry[]> {
    const fetch = async (type: MediaPart, name: string) => {
      const url = this.organizerService.getMediaUrl(name, run.sync);
      const file: FileToDownload = { nature: 'IMAGE', type, url };
      const kept = await this.downloadFileService.downloadSingleMedia(run, table, field, file);
      fetched.push(kept);
      return kept;
    };
    const complete = [...entries];
    for (const [index, name] of pictures.entries()) {
      const { picture, thumb, video } = entries[index] ?? {};
      if (name && video) {
        complete[index] = { video: await fetch('video', name) };
      } else if (name || typeof thumb === 'string') {
        // Of some, only the thumbnail never came.
        complete[index] = {
          picture: name ? await fetch('picture', name) : picture,
          thumb: typeof thumb === 'string' ? await fetch('thumb', thumb) : thumb,
        };
      }
    }
    return complete;
  }
}

/** Whether both hold the same pictures and videos, in any order. */
function isSameList(
  entries: readonly MixedEntry[],
  before: readonly MixedEntry[],
  names: FileNames,
): boolean {
  const [paths, pathsBefore] = [entries, before].map((list) =>
    list.map((entry) => findWebPath(entry, names) || getOwnFile(entry)).sort(),
  );
  return paths.join() === pathsBefore.join();
}

function findOwnFiles(entries: readonly MixedEntry[]): string[] {
  return entries.flatMap((entry) => getOwnFile(entry) ?? []);
}
