import { AsyncSubject, concatMap, defer, forkJoin, from, of, tap, toArray } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { platform } from '#platform';
import { getCapturedNames, getStoredName, isInputMedia, MEDIA_PARTS } from './media-value';
import type {
  CapturedFile,
  InputMedia,
  LoadedFile,
  LoadedMedia,
  LocalFile,
  MediaAddress,
  MediaAddresses,
  MediaEntry,
  MediaPart,
  MediaValue,
  StoredMedia,
} from './media-value';

/** The file name of every capture that no document holds yet. */
export const CAPTURE_NAME = 'input_media';

/** A browser keeps pictures as they were taken, and shows them no larger than a phone would keep them. */
const LONGEST_SIDES: Partial<Record<MediaPart, number>> = { thumb: 360, picture: 1200 };

const MISSING = 'should be defined on child class';

/**
 * Keeps the assets of the project and the pictures and videos of its documents, and makes of them
 * what a screen can show. Every stream gives one value and completes.
 */
export abstract class FileManagerCommon {
  /** The content as a data address. */
  static convertToBase64(blob: Blob): Observable<string> {
    const address = new AsyncSubject<string>();
    const reader = new FileReader();
    reader.addEventListener('load', () => {
      address.next(String(reader.result));
      address.complete();
    });
    reader.addEventListener('error', () => address.error(reader.error));
    reader.readAsDataURL(blob);
    return address;
  }

  /** Leaves only what documents hold, in the given record itself. */
  static unloadMedia(loadedFile: LoadedFile): LocalFile {
    delete loadedFile.fileBlob;
    delete loadedFile.filePath;
    return loadedFile;
  }

  static getMediaFileNameFromField(
    _fieldKey: string,
    _tableName: string,
    _code: string,
    _extension: string,
  ): string {
    throw new Error(MISSING);
  }

  static getMediaFromDeviceTmpName(): string {
    throw new Error(MISSING);
  }

  getAssetPath(assetName: string): Observable<MediaAddress> {
    return this.loadFile(this.getLocalAsset(assetName)).pipe(
      concatMap((file) => this.getAddress(file)),
    );
  }

  getAssetPathFromConfigName(configName: string): Observable<MediaAddress> {
    const asset = StaticConfig.getWholeConfig().assets?.find(({ name }) => name === configName);
    if (!asset) {
      console.warn(`Asset with config name ${configName} not found in config`);
      return of('');
    }
    return this.getAssetPath(asset.assetName);
  }

  getMediaPath(localFile?: LocalFile | null | ''): Observable<MediaAddress> {
    if (!localFile) {
      return of('');
    }
    return defer(() => {
      if (!getStoredName(localFile)) {
        console.error('Error, given localMedia as no fileName', JSON.stringify(localFile));
        throw new Error('given localMedia as no fileName');
      }
      const longestSide = localFile.type && LONGEST_SIDES[localFile.type];
      return this.loadFile(localFile).pipe(concatMap((file) => this.getAddress(file, longestSide)));
    });
  }

  getUrlOrSafeUrl(loadedFile?: LoadedFile | null): MediaAddress {
    if (!loadedFile) {
      return '';
    }
    return loadedFile.fileBlob
      ? this.convertBlobToSanitizedUrl(loadedFile.fileBlob)
      : (loadedFile.filePath ?? '');
  }

  /** The asset as a page background. */
  abstract getAssetPathForBackgroundImage(assetName: string): Observable<string>;

  /** Loads the entries one after the other; the parts of an entry load side by side. */
  loadMediaCollection(mediaValue: MediaValue | string | null): Observable<LoadedMedia[]> {
    return defer(() => from(readMediaValue(mediaValue))).pipe(
      concatMap((entry) => this.loadLocalMediaOrInptuMedia(entry)),
      toArray(),
    );
  }

  loadLocalMediaOrInptuMedia(entry: MediaEntry): Observable<LoadedMedia> {
    return isInputMedia(entry) ? this.loadInputMedia(entry) : this.loadMedia(entry);
  }

  /** Leaves out what is not here. Documents then say what the back end calls it. */
  loadMedia(entry: StoredMedia): Observable<LoadedMedia> {
    const parts = MEDIA_PARTS.flatMap((part) => {
      const file = entry[part];
      return file && typeof file === 'object' ? [[part, this.loadFile(file)] as const] : [];
    });
    return parts.length > 0 ? forkJoin(Object.fromEntries(parts)) : of({});
  }

  /** A capture carries its files itself. */
  loadInputMedia(entry: InputMedia): Observable<LoadedMedia> {
    const parts = MEDIA_PARTS.flatMap((part) => {
      const file = entry[part];
      return file ? [[part, this.loadCapturedFile(part, file)] as const] : [];
    });
    return of(Object.fromEntries(parts)).pipe(
      tap((media) => console.log('loaded Media mmm', media)),
    );
  }

  /** One list: for each entry what the screen shows of its parts. */
  getPathsFromMediaField(mediaValue: MediaValue | string | null): Observable<MediaAddresses[]> {
    return this.loadMediaCollection(mediaValue).pipe(
      concatMap((entries) => from(entries)),
      concatMap((entry) => this.getAddresses(entry)),
      toArray(),
    );
  }

  /** Forgets the addresses of captures that are not shown any more, and with them their contents. */
  releaseCaptures(_entries: MediaEntry[]): void {}

  /** Gives the room back of captures that no form holds any more. */
  dropCaptures(entries: MediaEntry[]): void {
    this.releaseCaptures(entries);
    for (const name of entries.filter(isInputMedia).flatMap(getCapturedNames)) {
      platform.files.removeTemporary(name).catch((error: unknown) => console.warn(error));
    }
  }

  /** Whether a capture came back without its files, as it does from a text. */
  abstract isLost(capture: InputMedia): boolean;

  abstract hasFile(localFile: LocalFile): Observable<boolean>;

  /** The document of a saved capture was not written: its file must not stay behind, whatever the user does. */
  abstract takeBack(localFile: LocalFile): Observable<unknown>;

  loadFile(_localFile: LocalFile): Observable<LoadedFile | null> {
    throw new Error(MISSING);
  }

  convertBlobToSanitizedUrl(_blob: Blob): MediaAddress {
    throw new Error(MISSING);
  }

  convertBlobToSanitizedStyle(_blob: Blob): Observable<string> {
    throw new Error(MISSING);
  }

  sanitize(_url: string): MediaAddress {
    throw new Error(MISSING);
  }

  sanitizeStyle(_style: string): string {
    throw new Error(MISSING);
  }

  protected abstract getLocalAsset(assetName: string): LocalFile;

  /** What the screen shows of a file. */
  protected getAddress(file: LoadedFile | null, _longestSide?: number): Observable<MediaAddress> {
    return of(this.getUrlOrSafeUrl(file));
  }

  private getAddresses(entry: LoadedMedia): Observable<MediaAddresses> {
    const parts = MEDIA_PARTS.flatMap((part) => {
      const file = entry[part];
      // Only thumbnails are shown at once. The rest is for those who open it.
      const longestSide = part === 'thumb' ? LONGEST_SIDES.thumb : undefined;
      return file ? [[part, this.getAddress(file, longestSide)] as const] : [];
    });
    return parts.length > 0 ? forkJoin(Object.fromEntries(parts)) : of({});
  }

  private loadCapturedFile(type: MediaPart, { fileMobile, fileWeb }: CapturedFile): LoadedFile {
    return {
      type,
      ...(fileMobile && { filePath: fileMobile.path }),
      ...(fileWeb && { fileBlob: fileWeb }),
      fileName: CAPTURE_NAME,
      origin: 'media',
    };
  }
}

/** Rows that nobody converted hold the value as JSON text. */
function readMediaValue(value: MediaValue | string | null): MediaValue {
  return typeof value === 'string' ? JSON.parse(value || '[]') : (value ?? []);
}
