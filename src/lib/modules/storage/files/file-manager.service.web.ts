/*
 * Stores, reads, copies and deletes blobs in the browser's object database and turns them into
 * addresses for templates. Records are found by their unique name. Reading goes through loadFile,
 * which answers null instead of failing when there is no content; copies, background images and
 * the check for existence build on it. Addresses are remembered apart from the records, so
 * whatever removes or replaces content must also forget its address.
 */
import { inject, Injectable } from '@angular/core';
import { DomSanitizer } from '@angular/platform-browser';
import type { SafeUrl } from '@angular/platform-browser';
import { catchError, concatMap, defer, map, of, throwError, timeout } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { platform } from '#platform';
import { CAPTURE_NAME, FileManagerCommon } from './file-manager.service.common';
import { nextFileTime } from './file-time';
import { addRecord, keepMediaDatabaseOpen } from './media-database';
import { getStoredName, isInputMedia, MEDIA_PARTS } from './media-value';
import type {
  InputMedia,
  LoadedFile,
  LocalFile,
  MediaAddress,
  MediaEntry,
  MediaPart,
  MobileFile,
} from './media-value';
import { ShownFiles } from './shown-files';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    fileManagerService: FileManagerService;
  }
}

/**
 * Covers everything in saveFile up to the finished write, opening the database included. After a
 * minute the stream fails with a timeout error.
 */
const SAVE_MILLISECONDS = 60_000;

/** Keeps files in the object database of the browser. Their names carry the project. */
@Injectable({ providedIn: 'root' })
export class FileManagerService extends FileManagerCommon {
  private readonly sanitizer = inject(DomSanitizer);
  /**
   * Opening starts with the service. Call this for each operation and don't keep the connection,
   * since a closed one is replaced only on the next call.
   */
  private readonly openDatabase = keepMediaDatabaseOpen();
  private readonly shownFiles = new ShownFiles((url) => this.sanitize(url));
  /**
   * Until awaitAssets is called this resolves at once, so assets are read without waiting.
   */
  private fetchAssets: () => Promise<unknown> = () => Promise.resolve();

  static getLocalFileFromAssetName(assetName: string, code: string): LocalFile {
    return { fileName: this.getAssetFileName(assetName, code), origin: 'asset' };
  }

  /**
   * The asset logo.png of project demo becomes ASSET_demo_logo.png, so projects that share the
   * database don't collide.
   */
  static getAssetFileName(assetName: string, code: string): string {
    return `ASSET_${code}_${assetName}`;
  }

  static override getMediaFileNameFromField(
    fieldKey: string,
    tableName: string,
    code: string,
    extension: string,
  ): string {
    // Field photo of table visit in project demo gives MEDIA_demo_visit-photo_1000.png at time
    // 1000. A second call in the same millisecond gets 1001.
    return `MEDIA_${code}_${tableName}-${fieldKey}_${nextFileTime()}.${extension}`;
  }

  static override getMediaFromDeviceTmpName(): string {
    return `TMP_FROM_WEB_${nextFileTime()}`;
  }

  static getMobileFileFromPath(_path: string): MobileFile {
    throw new Error('should not be called on web');
  }

  /** Emits null for a file that isn't kept. */
  override loadFile(localFile: LocalFile): Observable<LoadedFile | null> {
    const { origin } = localFile;
    const fileName = getStoredName(localFile);
    // Each subscription reads again. A missing record and a failed read both end as null, so
    // callers can't tell them apart.
    return defer(async () => {
      if (origin === 'asset') {
        await this.fetchAssets();
      }
      return this.findContent(fileName);
    }).pipe(
      map((fileBlob) => {
        if (!fileBlob) {
          console.warn(`File with name ${fileName} not found in local db`);
        }
        return fileBlob ? { fileName, origin, fileBlob } : null;
      }),
      catchError((error) => {
        console.warn(`File with name ${fileName} not found in local db`, error);
        return of(null);
      }),
    );
  }

  /** Fails when a file of that name is kept already. */
  saveFile(
    content: Blob,
    newName: string,
    origin: string,
    type?: MediaPart,
  ): Observable<LoadedFile> {
    return defer(async () => {
      if (content instanceof File) {
        // Gives back the room that was reserved when the user took it.
        await platform.files.removeTemporary(content.name);
      }
      // Without a type the record has no such key at all, because spreading undefined adds
      // nothing.
      const record = { name: newName, blob: content, ...(type && { type }) };
      // Adds and never overwrites, so a taken name rejects. The promise resolves only when the
      // transaction is complete.
      return addRecord(await this.openDatabase(), record);
    }).pipe(
      timeout(SAVE_MILLISECONDS),
      map(() => ({ fileName: newName, origin, fileBlob: content })),
      catchError((error) => {
        console.error('Error in saveFile', error);
        return throwError(() => error);
      }),
    );
  }

  deleteFile(localFile: LocalFile): Observable<null> {
    return defer(async () => {
      const database = await this.openDatabase();
      // Records are deleted by their generated key, which the index finds from the name. An
      // undefined key is no valid argument for delete, hence the check.
      const key = await database.getKeyFromIndex('main', 'name', getStoredName(localFile));
      if (key !== undefined) {
        await database.delete('main', key);
      }
      // Runs even when no record was found, so that a later file of this name isn't shown with the
      // old content.
      this.shownFiles.forget(getStoredName(localFile));
      return null;
    });
  }

  override isLost(capture: InputMedia): boolean {
    // An absent part is no loss. A part whose content is no real Blob is, as after a trip through
    // JSON, which turns a Blob into an empty object.
    return MEDIA_PARTS.some((part) => capture[part] && !(capture[part].fileWeb instanceof Blob));
  }

  override hasFile(localFile: LocalFile): Observable<boolean> {
    return this.loadFile(localFile).pipe(map((file) => file !== null));
  }

  /** The capture holds its content itself. */
  override takeBack(localFile: LocalFile): Observable<unknown> {
    return this.deleteFile(localFile);
  }

  /** Keeps the content of a file under another name as well. */
  copyFile(localFile: LocalFile, newName: string): Observable<LocalFile> {
    return this.loadFile(localFile).pipe(
      concatMap((file) => {
        if (!file?.fileBlob) {
          throw new Error(`There is no file ${getStoredName(localFile)}`);
        }
        // The copy is a media file even when its source is an asset. The map below drops the blob,
        // leaving a plain reference.
        return this.saveFile(file.fileBlob, newName, 'media', localFile.type);
      }),
      map(() => ({ fileName: newName, origin: 'media' })),
    );
  }

  getAssetPathForBackgroundImage(assetName: string): Observable<string> {
    return this.loadFile(this.getLocalAsset(assetName)).pipe(
      concatMap((file) =>
        file?.fileBlob ? this.convertBlobToSanitizedStyle(file.fileBlob) : of(''),
      ),
    );
  }

  override convertBlobToSanitizedUrl(blob: Blob): SafeUrl {
    // Checked at run time as well, because createObjectURL throws for anything that isn't a blob.
    // An address made here isn't remembered by shownFiles, so each call creates another.
    if (!(blob instanceof Blob)) {
      console.warn('blob is not a blob');
      return '';
    }
    return this.sanitize(URL.createObjectURL(blob));
  }

  override convertBlobToSanitizedStyle(blob: Blob): Observable<string> {
    console.log('convertBlobToSanitizedStyle');
    return FileManagerCommon.convertToBase64(blob).pipe(
      map((url) => this.sanitizeStyle(`url(${url})`)),
    );
  }

  /**
   * Angular binds the result without checking it, so only addresses that the application made
   * itself belong here.
   */
  override sanitize(url: string): SafeUrl {
    return this.sanitizer.bypassSecurityTrustUrl(url);
  }

  /** Templates trust the texts of style properties as they are. */
  override sanitizeStyle(style: string): string {
    return style;
  }

  /** Whoever asks for an asset waits for those of a new version, which this fetches. It never fails. */
  awaitAssets(fetchOnce: () => Promise<unknown>): void {
    this.fetchAssets = fetchOnce;
  }

  /** For when files were replaced by others of the same names. */
  forgetAddresses(): void {
    this.shownFiles.forgetAll();
  }

  override releaseCaptures(entries: MediaEntry[]): void {
    // Only captures give up their addresses; entries that name kept files hold on to theirs. The
    // blob is the key, as in getAddress.
    for (const entry of entries.filter(isInputMedia)) {
      MEDIA_PARTS.forEach((part) => this.shownFiles.forget(entry[part]?.fileWeb ?? ''));
    }
  }

  protected override getAddress(
    file: LoadedFile | null,
    longestSide?: number,
  ): Observable<MediaAddress> {
    if (!file?.fileBlob) {
      return of('');
    }
    // Captures all carry the same name, so the blob itself tells them apart. Kept files go by
    // name, which gives the same address although each read may yield another Blob object.
    const key = file.fileName === CAPTURE_NAME ? file.fileBlob : file.fileName;
    return this.shownFiles.show(key, file.fileBlob, longestSide);
  }

  protected getLocalAsset(assetName: string): LocalFile {
    return FileManagerService.getLocalFileFromAssetName(assetName, StaticConfig.configCode ?? '');
  }

  private async findContent(fileName: string): Promise<Blob | undefined> {
    const record = await (await this.openDatabase()).getFromIndex('main', 'name', fileName);
    // Reads both fields, so files written by the media service are found here too.
    return record?.blob ?? record?.media;
  }
}
