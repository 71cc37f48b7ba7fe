import { inject, Injectable } from '@angular/core';
import { concatMap, defer, map, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { platform } from '#platform';
import type { Picture } from '#platform';
import { FileManagerCommon } from './file-manager.service.common';
import { nextFileTime } from './file-time';
import { getMediaFolder } from './media-folder';
import { getCapturedNames, getStoredName } from './media-value';
import type {
  InputMedia,
  LoadedFile,
  LocalFile,
  MediaAddress,
  MediaPart,
  MobileFile,
} from './media-value';
import { MediaService } from './media.service.phone';
import { ShownFiles } from './shown-files';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    fileManagerService: FileManagerService;
  }
}

/** Keeps files in the documents folder of the phone. Its paths are the file names of the platform. */
@Injectable({ providedIn: 'root' })
export class FileManagerService extends FileManagerCommon {
  private readonly mediaService = inject(MediaService);
  /** Browsers send photographs as they were taken, which a synchronisation brings here. */
  private readonly shownFiles = new ShownFiles((url) => url);
  private assetsArrived: () => Promise<unknown> = () => Promise.resolve();

  static getLocalFileFromAssetName(assetName: string, code: string): LocalFile {
    return { fileName: this.getAssetFileName(assetName, code), origin: 'asset' };
  }

  static getAssetFileName(assetName: string, _code: string): string {
    return assetName;
  }

  static override getMediaFileNameFromField(
    fieldKey: string,
    tableName: string,
    _code: string,
    extension: string,
  ): string {
    return `${tableName}-${fieldKey}_${nextFileTime()}.${extension}`;
  }

  static override getMediaFromDeviceTmpName(): string {
    return `TMP_FROM_DEVICE_${nextFileTime()}`;
  }

  static getMobileFileFromPath(path: string): MobileFile {
    return { path, name: path.slice(path.lastIndexOf('/') + 1) };
  }

  /** Tells where the file lies, whether it exists or not. */
  override loadFile(localFile: LocalFile): Observable<LoadedFile> {
    const { origin } = localFile;
    if (origin !== 'asset' && origin !== 'media') {
      throw new Error("localFile.type should be 'asset' or 'media'");
    }
    const fileName = getStoredName(localFile);
    const filePath = `${origin.toUpperCase()}_${StaticConfig.configCode}/${fileName}`;
    return of({ fileName, origin, filePath });
  }

  /**
   * Gives the file its name, and its place among the files of documents when it belongs there. The
   * record follows, so that it can be shown and saved again.
   */
  saveFile(
    file: MobileFile,
    newName: string,
    origin: string,
    _type?: MediaPart,
  ): Observable<LocalFile> {
    console.log('saveFile mobile', file, newName);
    const folder = file.path.slice(0, file.path.lastIndexOf('/') + 1);
    const newPath = `${origin === 'media' ? `${getMediaFolder()}/` : folder}${newName}`;
    return defer(() => platform.files.rename(file.path, newPath)).pipe(
      tap(() => Object.assign(file, FileManagerService.getMobileFileFromPath(newPath))),
      map(() => ({ fileName: newName, origin })),
    );
  }

  deleteFile(localFile: LocalFile): Observable<null> {
    return this.loadFile(localFile).pipe(
      concatMap(({ filePath }) => platform.files.remove(filePath ?? '')),
      map(() => null),
    );
  }

  /** Keeps the content of a file under another name as well. */
  copyFile(localFile: LocalFile, newName: string): Observable<LocalFile> {
    return this.loadFile(localFile).pipe(
      concatMap(async ({ filePath }) => {
        const content = await platform.files.read(filePath ?? '');
        if (!content) {
          throw new Error(`There is no file ${filePath}`);
        }
        await platform.files.write(`${getMediaFolder()}/${newName}`, content);
        return { fileName: newName, origin: 'media' };
      }),
    );
  }

  override isLost(capture: InputMedia): boolean {
    return getCapturedNames(capture).some((path) => !platform.files.exists(path));
  }

  override hasFile(localFile: LocalFile): Observable<boolean> {
    return this.loadFile(localFile).pipe(
      map(({ filePath }) => platform.files.exists(filePath ?? '')),
    );
  }

  /** The capture goes on showing the file, and saves it again under another name. */
  override takeBack(localFile: LocalFile): Observable<unknown> {
    return this.loadFile(localFile).pipe(
      concatMap(({ filePath }) => platform.files.makeTemporary(filePath ?? '')),
    );
  }

  saveMediaOnDevice(
    name: string,
    image: Picture,
    folder: string,
    extension: string,
    addExtension = true,
  ): Observable<string> {
    return this.mediaService.saveMediaOnDevice(name, image, folder, extension, addExtension);
  }

  getAssetPathForBackgroundImage(assetName: string): Observable<string> {
    return this.loadFile(this.getLocalAsset(assetName)).pipe(
      concatMap(({ filePath }) => this.findUrl(filePath)),
    );
  }

  /** Tells how to wait for the assets of a new version. */
  awaitAssets(arrived: () => Promise<unknown>): void {
    this.assetsArrived = arrived;
  }

  protected getLocalAsset(assetName: string): LocalFile {
    return FileManagerService.getLocalFileFromAssetName(assetName, StaticConfig.configCode ?? '');
  }

  protected override getAddress(
    file: LoadedFile | null,
    longestSide?: number,
  ): Observable<MediaAddress> {
    const path = file?.filePath ?? '';
    return defer(async () => longestSide && (await platform.files.read(path))).pipe(
      concatMap((content) =>
        longestSide && content && !isSmall(content, longestSide)
          ? this.shownFiles.show(`${path} ${content.size}`, content, longestSide)
          : this.findUrl(path),
      ),
    );
  }

  /** An asset that isn't there yet may be on its way. What never comes is named by its path. */
  private async findUrl(path = ''): Promise<string> {
    let url = await platform.files.url(path);
    if (!url && path.startsWith('ASSET_')) {
      await this.assetsArrived();
      url = await platform.files.url(path);
    }
    return url ?? path;
  }
}

/** The phone's own pictures are, and need no copy. Photographs have more bytes than this one has points. */
function isSmall({ size }: Blob, longestSide: number): boolean {
  return size < longestSide ** 2;
}
