import { inject, Injectable } from '@angular/core';
import { concatMap, defer, from, map, of, tap, type Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { platform } from '#platform';
import { FileManagerCommon } from './file-manager.service.common';
import { nextFileTime } from './file-time';
import {
  getStoredName,
  type LoadedFile,
  type LocalFile,
  type MediaPart,
  type MobileFile,
} from './media-value';
import { MediaService } from './media.service.phone';
import type { PhoneImage } from './phone-image';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    fileManagerService: FileManagerService;
  }
}

/** Keeps files in the documents folder of the phone. Its paths are the file names of the platform. */
@Injectable({ providedIn: 'root' })
export class FileManagerService extends FileManagerCommon {
  private readonly mediaService = inject(MediaService);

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

  /** Gives the file its name within its own folder. The record follows, so that it can be saved again. */
  saveFile(
    file: MobileFile,
    newName: string,
    origin: string,
    _type?: MediaPart,
  ): Observable<LocalFile> {
    console.log('saveFile mobile', file, newName);
    const newPath = file.path.slice(0, file.path.lastIndexOf('/') + 1) + newName;
    return defer(() => platform.files.rename(file.path, newPath)).pipe(
      tap(() => Object.assign(file, FileManagerService.getMobileFileFromPath(newPath))),
      map(() => ({ fileName: newName, origin })),
    );
  }

  /** The file stays: a synchronisation may still send it. */
  deleteFile(_localFile: LocalFile): Observable<null> {
    return of(null);
  }

  saveMediaOnDevice(
    name: string,
    image: PhoneImage,
    folder: string,
    extension: string,
    addExtension = true,
  ): Observable<string> {
    return this.mediaService.saveMediaOnDevice(name, image, folder, extension, addExtension);
  }

  getAssetPathForBackgroundImage(assetName: string): Observable<string> {
    return this.loadFile(this.getLocalAsset(assetName)).pipe(
      concatMap((file) => this.getAddress(file)),
    );
  }

  protected getLocalAsset(assetName: string): LocalFile {
    return FileManagerService.getLocalFileFromAssetName(assetName, StaticConfig.configCode ?? '');
  }

  /** A file that isn't there yet is named by its path. */
  protected override getAddress(file: LoadedFile | null): Observable<string> {
    const path = file?.filePath ?? '';
    return from(platform.files.url(path)).pipe(map((url) => url ?? path));
  }
}
