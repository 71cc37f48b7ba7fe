import { inject, Injectable } from '@angular/core';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { LocalFile } from '#lib/storage/files/media-value';
import { readMediaEntries } from '#lib/synchronisation/plan/media-files';
import type { MediaParts } from '#lib/synchronisation/plan/media-files';
import type {
  ElementToCreateLocaly,
  FetchedThumbnail,
  FileToDownload,
} from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { fetchMedia } from '#variant/synchronisation/receive/fetch-media';

/** Fetches the pictures of documents that come from the back end. */
@Injectable({ providedIn: 'root' })
export class SyncDownloadFileService {
  private readonly fileManagerService = inject(FileManagerService);
  private readonly report = inject(SyncReportService);

  /**
   * Answers when every file is kept or given up; the documents then name those that are kept. The answer
   * holds the documents for which it is worth to try again.
   */
  async downloadAll<Element extends ElementToCreateLocaly>(
    run: SyncRun,
    elements: readonly Element[],
  ): Promise<Set<ElementToCreateLocaly>> {
    const incomplete = new Set<ElementToCreateLocaly>();
    const withFiles = elements.filter(({ filesToDownload }) =>
      Object.values(filesToDownload).some((entries) => entries.length > 0),
    );
    await run.forEach(withFiles, async (element) => {
      this.report.startDlMedias(element);
      for (const field of Object.keys(element.filesToDownload)) {
        if (!(await this.downloadAllFilesForField(run, element, field))) {
          incomplete.add(element);
        }
      }
      this.report.stopDlMedias(element);
    });
    return incomplete;
  }

  /** Answers whether nothing is left to try. */
  private async downloadAllFilesForField(
    run: SyncRun,
    element: ElementToCreateLocaly,
    field: string,
  ): Promise<boolean> {
    const { elementFromWeb, filesToDownload, downloadPicturesAndThumbs, table } = element;
    const entries = readMediaEntries<string | LocalFile>(elementFromWeb[field]);
    const wantedTypes = downloadPicturesAndThumbs ? ['thumb', 'picture'] : ['thumb'];
    let isAnyKept = false;
    let isDone = true;
    for (const [index, files] of filesToDownload[field].entries()) {
      const entry = entries[index] ?? {};
      for (const file of files) {
        if (file.nature !== 'VIDEO' && !wantedTypes.includes(file.type)) {
          continue;
        }
        try {
          entry[file.type] = await this.downloadSingleMedia(run, table, field, file);
          isAnyKept = true;
        } catch (error) {
          run.check();
          // The document matters more than its pictures.
          console.warn('Error during downloading picture', error);
          this.report.addError('downloadMedia', error);
          isDone &&= isFinal(error);
        }
      }
    }
    if (isAnyKept && downloadPicturesAndThumbs) {
      elementFromWeb[field] = entries;
    } else if (isAnyKept) {
      element.thumbnails = [...(element.thumbnails ?? []), ...findThumbnails(field, entries)];
      elementFromWeb[field] = entries.map(removePicture);
    }
    return isDone;
  }

  /** Fails when the file can't be fetched, and ends the run when it can't be kept. */
  async downloadSingleMedia(
    run: SyncRun,
    table: string,
    field: string,
    { nature, type, url }: FileToDownload,
  ): Promise<LocalFile> {
    if (nature === 'VIDEO') {
      throw new UnfetchableFile('VIDEO not done yet');
    }
    if (!url) {
      throw new UnfetchableFile(`There is no address for a file of ${table}.${field}`);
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
    const keep = await fetchMedia(run.query, url, run.addresses.isConfigured(url), file);
    await keep(this.fileManagerService).catch((error: unknown) => {
      run.fail(error);
      throw error;
    });
    return file;
  }
}

class UnfetchableFile extends Error {}

/** Whether another try would end alike: the file is no good, or the back end says that it has none. */
export function isFinal(error: unknown): boolean {
  const { status } = error as { status?: number };
  return error instanceof UnfetchableFile || status === 404 || status === 410;
}

function findThumbnails(
  field: string,
  entries: MediaParts<string | LocalFile>[],
): FetchedThumbnail[] {
  return entries.flatMap((entry) => {
    const { thumb, picture } = entry ?? {};
    return typeof thumb === 'object' && typeof picture === 'string'
      ? [{ field, fileName: thumb.fileName, picture }]
      : [];
  });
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
