import { inject, Injectable } from '@angular/core';
import { firstValueFrom } from 'rxjs';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getFields } from '#lib/storage/database/table-columns';
import type { LocalFile } from '#lib/storage/files/media-value';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import type { MediaParts } from '#lib/synchronisation/plan/media-files';
import { SyncReportService } from '#lib/synchronisation/report/sync-report.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { platform } from '#platform';

/** Puts pictures and videos into the documents that are sent. */
@Injectable({ providedIn: 'root' })
export class SyncUploadFileService {
  private readonly fileManagerService = inject(FileManagerService);
  private readonly report = inject(SyncReportService);

  /** Loads the files of a document that leaves. */
  async uploadAllFiles(table: string, copy: DocumentRecord): Promise<void> {
    for (const { name } of getMediaFields(getFields(table))) {
      await this.uploadAllFilesForField(name, copy);
    }
  }

  /**
   * Replaces the files that a media field of the copy names by what the request takes: their content in a
   * browser, their path on a phone. The back end keeps what it has where none is sent.
   */
  async uploadAllFilesForField(field: string, copy: DocumentRecord): Promise<void> {
    const entries = readMediaEntries<LocalFile | string>(copy[field]);
    if (entries.length > 0) {
      const media = await Promise.all(entries.map((entry) => this.uploadOneMedia(entry)));
      // The back end sees that a file was left out by the place of the next one. Behind the last file it
      // would take the picture for removed, so the last file goes to the end.
      const last = media.findLastIndex((entry) => entry?.picture || entry?.video);
      copy[field] =
        last < 0 ? media : [...media.slice(0, last), ...media.slice(last + 1), media[last]];
    }
  }

  private async uploadOneMedia(
    entry: MediaParts<LocalFile | string>,
  ): Promise<MediaParts<unknown>> {
    if (typeof entry?.picture === 'string' || typeof entry?.thumb === 'string') {
      // The back end has both files, and would lose the one that never came here.
      return { thumb: entry };
    }
    const picture = await this.uploadSingleMedia(entry?.picture);
    if (picture) {
      return { picture, thumb: await this.uploadSingleMedia(entry?.thumb) };
    }
    const video = await this.uploadSingleMedia(entry?.video);
    // An entry without a file to send still tells that the field holds media, not a list to store.
    return video ? { video } : entry && { thumb: entry };
  }

  /** Nothing for a file that was never fetched. One that is gone must not keep back the document for ever. */
  private async uploadSingleMedia(
    file: LocalFile | string | undefined,
  ): Promise<Blob | string | undefined> {
    if (!file || typeof file === 'string') {
      return undefined;
    }
    const loaded = await firstValueFrom(this.fileManagerService.loadFile(file));
    const { fileBlob, filePath } = loaded ?? {};
    const content =
      fileBlob ?? (filePath && platform.files.exists(filePath) ? filePath : undefined);
    if (!content) {
      const error = new Error(`The file ${file.fileName} is not there any more`);
      console.warn(error.message);
      this.report.addError('downloadMedia', error);
    }
    return content;
  }
}
