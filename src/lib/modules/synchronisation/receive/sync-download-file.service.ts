import { inject, Injectable } from '@angular/core';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { LocalFile } from '#lib/storage/files/media-value';
import { readMediaEntries } from '#lib/synchronisation/plan/media-files';
import type { MediaParts } from '#lib/synchronisation/plan/media-files';
import type { ElementToCreateLocaly, FileToDownload } from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { fetchMedia } from '#variant/synchronisation/receive/fetch-media';

/** Fetches the pictures of documents that come from the back end. */
@Injectable({ providedIn: 'root' })
export class SyncDownloadFileService {
  private readonly fileManagerService = inject(FileManagerService);
  private readonly report = inject(SyncReportService);

  /** Answers when every file is kept or given up; the documents then name those that are kept. */
  async downloadAll(run: SyncRun, elements: readonly ElementToCreateLocaly[]): Promise<void> {
    const withFiles = elements.filter(({ filesToDownload }) =>
      Object.values(filesToDownload).some((entries) => entries.length > 0),
    );
    await run.forEach(withFiles, async (element) => {
      this.report.startDlMedias(element);
      for (const field of Object.keys(element.filesToDownload)) {
        await this.downloadAllFilesForField(run, element, field);
      }
      this.report.stopDlMedias(element);
    });
  }

  private async downloadAllFilesForField(
    run: SyncRun,
    { elementFromWeb, filesToDownload, downloadPicturesAndThumbs, table }: ElementToCreateLocaly,
    field: string,
  ): Promise<void> {
    const entries = readMediaEntries<string | LocalFile>(elementFromWeb[field]);
    const wantedTypes = downloadPicturesAndThumbs ? ['thumb', 'picture'] : ['thumb'];
    let isAnyKept = false;
    for (const [index, files] of filesToDownload[field].entries()) {
      const entry = entries[index] ?? {};
      for (const file of files) {
        const isWanted = file.nature === 'VIDEO' || wantedTypes.includes(file.type);
        const kept = isWanted && (await this.downloadSingleMedia(run, table, field, file));
        if (kept) {
          entry[file.type] = kept;
          isAnyKept = true;
        }
      }
    }
    if (isAnyKept) {
      elementFromWeb[field] = downloadPicturesAndThumbs ? entries : entries.map(removePicture);
    }
  }

  /** What can't be fetched is noted and given up: the document matters more. */
  private async downloadSingleMedia(
    run: SyncRun,
    table: string,
    field: string,
    { nature, type, url }: FileToDownload,
  ): Promise<LocalFile | null> {
    if (nature === 'VIDEO') {
      return this.giveUp(new Error('VIDEO not done yet'));
    }
    if (!url) {
      return this.giveUp(new Error(`There is no address for a file of ${table}.${field}`));
    }
    run.check();
    const code = StaticConfig.configCode ?? '';
    const fileName = FileManagerService.getMediaFileNameFromField(
      field,
      table,
      code,
      getExtension(url),
    );
    const file: LocalFile = { type, fileName, origin: 'media' };
    const keep = await fetchMedia(run.query, url, run.addresses.isConfigured(url), file).catch(
      (error: unknown) => this.giveUp(error),
    );
    await keep?.(this.fileManagerService);
    return keep && file;
  }

  private giveUp(error: unknown): null {
    console.warn('Error during downloading picture', error);
    this.report.addError('downloadMedia', error);
    return null;
  }
}

function removePicture(entry: MediaParts<string | LocalFile>): MediaParts<string | LocalFile> {
  return entry && { ...entry, picture: undefined };
}

/** What stands behind the last dot of the file's name, if that can be an ending. */
export function getExtension(url: string): string {
  const [path] = url.split(/[?#]/);
  const name = path.slice(path.lastIndexOf('/') + 1);
  return /\.([A-Za-z0-9]+)$/.exec(name)?.[1] ?? 'png';
}
