import { inject, Injectable } from '@angular/core';
import { lastValueFrom } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredDocument } from '#lib/documents/document-types';
import { MEDIA_PARTS } from '#lib/storage/files/media-value';
import type { LocalFile, StoredMedia } from '#lib/storage/files/media-value';
import { countFiles } from '#lib/synchronisation/plan/count-files';
import { getOwnFile, getPath, getWebName } from '#lib/synchronisation/plan/file-names';
import type { FileNames, MixedEntry } from '#lib/synchronisation/plan/file-names';
import { readMediaEntries } from '#lib/synchronisation/plan/media-files';
import type {
  ElementToCreateLocaly,
  ElementToUpdateLocaly,
  FileToDownload,
} from '#lib/synchronisation/plan/sync-plan';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { fetchMedia } from '#variant/synchronisation/receive/fetch-media';
import { FileNamesService } from './file-names.service';

/** Fetches the pictures of documents that come from the back end, but for those that are here. */
@Injectable({ providedIn: 'root' })
export class SyncDownloadFileService {
  private readonly fileManagerService = inject(FileManagerService);
  private readonly fileNames = inject(FileNamesService);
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
    const rows = withFiles.flatMap((element) => getRow(element) ?? []);
    const names = await this.fileNames.read(run, rows);
    await run.forEach(withFiles, async (element) => {
      this.report.startDlMedias(element);
      for (const field of Object.keys(element.filesToDownload)) {
        if (!(await this.downloadAllFilesForField(run, element, field, names))) {
          incomplete.add(element);
        }
      }
      this.report.stopDlMedias(element);
      this.report.addDone(countFiles(element));
    });
    return incomplete;
  }

  /** Answers whether nothing is left to try. */
  private async downloadAllFilesForField(
    run: SyncRun,
    element: ElementToCreateLocaly,
    field: string,
    names: FileNames,
  ): Promise<boolean> {
    const { elementFromWeb, filesToDownload, downloadPicturesAndThumbs, table } = element;
    const webEntries = readMediaEntries<string>(elementFromWeb[field]);
    const ownEntries = readMediaEntries<string | LocalFile>(getRow(element)?.[field]);
    const wantedTypes = downloadPicturesAndThumbs ? ['thumb', 'picture'] : ['thumb'];
    const entries: MixedEntry[] = [];
    let isDone = true;
    for (const [index, files] of filesToDownload[field].entries()) {
      const webEntry = webEntries[index];
      const held = await this.takeHeldFiles(ownEntries, names, getWebName(webEntry));
      const entry: MixedEntry = webEntry && { ...webEntry, ...held };
      entries.push(entry);
      for (const file of files) {
        const isWanted = file.nature === 'VIDEO' || wantedTypes.includes(file.type);
        if (!entry || held[file.type] || !isWanted) {
          continue;
        }
        try {
          entry[file.type] = await this.downloadSingleMedia(run, table, field, file);
        } catch (error) {
          run.check();
          // The document matters more than its pictures.
          console.warn('Error during downloading picture', error);
          this.report.addError('downloadMedia', error);
          isDone &&= isFinal(error);
        }
      }
    }
    if (entries.some(getOwnFile)) {
      element.thumbnails = [
        ...(element.thumbnails ?? []),
        ...entries.flatMap((entry, index) => {
          const [fileName, picture] = [getOwnFile(entry), getWebName(webEntries[index])];
          return fileName && picture ? [{ field, fileName, picture }] : [];
        }),
      ];
      elementFromWeb[field] = downloadPicturesAndThumbs ? entries : entries.map(removePicture);
    }
    return isDone;
  }

  /** Takes the picture or video of this name out of the list, and answers those of its files that are here. */
  private async takeHeldFiles(
    entries: MixedEntry[],
    names: FileNames,
    webName = '',
  ): Promise<StoredMedia> {
    const path = getPath(webName);
    const index = entries.findIndex(
      (entry) => getPath(names.get(getOwnFile(entry) ?? '')) === path,
    );
    const [entry] = path && index >= 0 ? entries.splice(index, 1) : [];
    const held: StoredMedia = {};
    for (const type of MEDIA_PARTS) {
      const file = entry?.[type];
      if (
        typeof file === 'object' &&
        (await lastValueFrom(this.fileManagerService.hasFile(file)))
      ) {
        held[type] = file;
      }
    }
    return held;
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

/** The row that the element brings up to date, if there is one. */
function getRow(element: ElementToCreateLocaly): StoredDocument | undefined {
  return (element as Partial<ElementToUpdateLocaly>).elementFromDb;
}

/** Takes away the name of a picture that is not to be fetched. */
function removePicture(entry: MixedEntry): MixedEntry {
  return typeof entry?.picture === 'string' ? { ...entry, picture: undefined } : entry;
}

/** What stands behind the last dot of the file's name, if that can be an ending. */
export function getExtension(url: string): string {
  const [path] = url.split(/[?#]/);
  const name = path.slice(path.lastIndexOf('/') + 1);
  return /\.([A-Za-z0-9]+)$/.exec(name)?.[1] ?? 'png';
}
