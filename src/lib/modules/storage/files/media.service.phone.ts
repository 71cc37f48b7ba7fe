import { Injectable } from '@angular/core';
import { from, of, type Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { platform } from '#platform';
import { readExifOrientation } from './exif-orientation';
import { nextFileTime } from './file-time';
import { getStoredName, type MediaPart, type NamedFile } from './media-value';
import { encode, rotate, scale, type ImageSize, type PhoneImage } from './phone-image';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    mediaService: MediaService;
  }
}

const JPEG = 'image/jpeg';
const IMAGE_TYPES: Record<string, string> = { png: 'image/png', jpg: JPEG, jpeg: JPEG };

/**
 * Edits and writes pictures and videos in the documents folder. An operation starts when it is
 * called; its stream gives one value when the file is written.
 */
@Injectable({ providedIn: 'root' })
export class MediaService {
  /** Writes the picture in another size as JPEG; the target may be the source. */
  resizeImage(source: string, target: string, size: ImageSize, quality = 100): Observable<void> {
    return from(this.redraw(source, target, (image) => scale(image, size), quality));
  }

  rotateImage(source: string, target: string, degrees: number, quality = 100): Observable<void> {
    return from(this.redraw(source, target, (image) => rotate(image, degrees), quality));
  }

  /** Writes the picture again as JPEG, not byte by byte. */
  copyMedia(source: string, target: string, quality = 100): Observable<void> {
    return from(this.redraw(source, target, (image) => scale(image, image), quality));
  }

  /** A bitmap can't be used afterwards: its memory is freed. */
  savePicture(image: PhoneImage, target: string, quality = 100): Observable<void> {
    return from(this.write(image, target, JPEG, quality));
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
    image: PhoneImage,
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
    image: PhoneImage,
    folder: string,
    extension: string,
    addExtension = true,
  ): Observable<string> {
    const path = `${folder}/${name}${addExtension ? `.${extension}` : ''}`;
    console.log('save media on path', path);
    return from(this.write(image, path, IMAGE_TYPES[extension]).then(() => path));
  }

  saveImage(image: PhoneImage, info: { field: string; type: string }): Observable<string> {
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

  private async redraw(
    source: string,
    target: string,
    draw: (image: ImageBitmap) => Parameters<typeof encode>[0],
    quality: number,
  ): Promise<void> {
    const image = await createImageBitmap(await this.read(source));
    try {
      await platform.files.write(target, await encode(draw(image), JPEG, quality));
    } finally {
      image.close();
    }
  }

  /** Without an image type the content is written as it is. */
  private async write(
    image: PhoneImage,
    path: string,
    type?: string,
    quality = 100,
  ): Promise<void> {
    if (!type && image instanceof Blob) {
      await platform.files.write(path, image);
      return;
    }
    const bitmap = await createImageBitmap(image);
    try {
      await platform.files.write(path, await encode(scale(bitmap, bitmap), type ?? JPEG, quality));
    } finally {
      bitmap.close();
      if (image instanceof ImageBitmap) {
        image.close();
      }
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
