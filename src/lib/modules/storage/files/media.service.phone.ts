import { Injectable } from '@angular/core';
import { from, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { platform } from '#platform';
import type { Picture, PictureChange, PictureSize } from '#platform';
import { readExifOrientation } from './exif-orientation';
import { nextFileTime } from './file-time';
import { getStoredName } from './media-value';
import type { MediaPart, NamedFile } from './media-value';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    mediaService: MediaService;
  }
}

const IMAGE_TYPES: Record<string, string> = {
  png: 'image/png',
  jpg: 'image/jpeg',
  jpeg: 'image/jpeg',
};

/**
 * Edits and writes pictures and videos in the documents folder. An operation starts when it is
 * called; its stream gives one value when the file is written.
 */
@Injectable({ providedIn: 'root' })
export class MediaService {
  /** Writes the picture in another size as JPEG; the target may be the source. */
  resizeImage(source: string, target: string, size: PictureSize, quality = 100): Observable<void> {
    return from(this.redraw(source, target, { size, quality }));
  }

  rotateImage(source: string, target: string, degrees: number, quality = 100): Observable<void> {
    return from(this.redraw(source, target, { degrees, quality }));
  }

  /** Writes the picture again as JPEG, not byte by byte. */
  copyMedia(source: string, target: string, quality = 100): Observable<void> {
    return from(this.redraw(source, target, { quality }));
  }

  /** A bitmap can't be used afterwards: its memory is freed. */
  savePicture(image: Picture, target: string, quality = 100): Observable<void> {
    return from(this.draw(image, target, { quality }));
  }

  /** Emits the EXIF code of the picture, 1 when it has none. */
  getOrientationImage(path: string): Observable<number> {
    return from(
      this.read(path).then(async (file) => readExifOrientation(await file.arrayBuffer())),
    );
  }

  /** The path without blanks around it; "~/" stands for the application's own folder. */
  getFileName(path: unknown): string {
    if (typeof path !== 'string') {
      return '';
    }
    const name = path.trim();
    return name.startsWith('~/') ? new URL(name.slice(2), document.baseURI).href : name;
  }

  saveMedia(
    image: Picture,
    name: string,
    type: MediaPart,
    addExtension = true,
  ): Observable<string> {
    switch (type) {
      case 'picture':
      case 'thumb':
        return this.saveMediaOnDevice(name, image, 'pictures', 'png', addExtension);
      case 'video':
        return this.saveMediaOnDevice(name, image, 'videos', 'mp4', addExtension);
      default:
        throw new Error('type error');
    }
  }

  /** Emits the path of the written file. */
  saveMediaOnDevice(
    name: string,
    image: Picture,
    folder: string,
    extension: string,
    addExtension = true,
  ): Observable<string> {
    const path = `${folder}/${name}${addExtension ? `.${extension}` : ''}`;
    console.log('save media on path', path);
    return from(this.write(image, path, IMAGE_TYPES[extension]).then(() => path));
  }

  saveImage(image: Picture, info: { field: string; type: string }): Observable<string> {
    const path = `pictures/${nextFileTime()}_${info.field.toUpperCase()}_${info.type}.png`;
    return from(this.write(image, path, 'image/png').then(() => path));
  }

  loadMedia(record: NamedFile, returnType?: string): Observable<string> {
    if (returnType) {
      console.error('returnType should not be use on mobile');
    }
    return of(getStoredName(record));
  }

  removeMedia(_key: unknown): never {
    console.error('removeImage should not be use on mobile');
    throw new Error('removeImage should not be use on mobile');
  }

  /** Emits the path of the project's asset, or null. */
  getExistingAsset({ name }: { name: string }): Observable<string | null> {
    const path = `pictures/ASSET_${StaticConfig.configCode}_${name}`;
    return of(platform.files.exists(path) ? path : null);
  }

  private async redraw(source: string, target: string, change: PictureChange): Promise<void> {
    await this.draw(await this.read(source), target, change);
  }

  private async draw(image: Picture, target: string, change: PictureChange): Promise<void> {
    await platform.files.write(target, await platform.pictures.redraw(image, change));
  }

  /** Without an image type the content is written as it is. */
  private async write(image: Picture, path: string, type?: string): Promise<void> {
    if (!type && image instanceof Blob) {
      await platform.files.write(path, image);
    } else {
      await this.draw(image, path, { type });
    }
  }

  private async read(path: string): Promise<Blob> {
    const file = await platform.files.read(path);
    if (!file) {
      throw new Error(`There is no file ${path}`);
    }
    return file;
  }
}
