/*
 * Stores, finds and deletes media blobs in a browser database, and throws for the image
 * operations. Database access goes through one opener that each operation awaits, so a call may
 * come before the opening has finished. Lookups go by the `name` index, removal by the numeric key
 * that saving emitted. Saving, removing and looking up start on subscription, and run again for a
 * second subscriber.
 */
import { Injectable } from '@angular/core';
import { concatMap, defer, from, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { FileManagerCommon } from './file-manager.service.common';
import { addRecord, keepMediaDatabaseOpen } from './media-database';
import type { MediaDatabase, MediaRecord } from './media-database';
import type { MediaPart } from './media-value';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    mediaService: MediaService;
  }
}

const DISPOSE_RETRY_MILLISECONDS = 500;

/** A captured file stands in the place of its name until it is kept. */
interface MediaReference {
  assetName?: string | Blob;
  fileName?: string;
}

/** Keeps media records in the browser. Image operations belong to the phone. */
@Injectable({ providedIn: 'root' })
export class MediaService {
  private readonly openDatabase = keepMediaDatabaseOpen();
  /**
   * Filled once the opening begun in the constructor succeeds, so that `dispose` can close without
   * awaiting. Stays null when the opening fails.
   */
  private opened: MediaDatabase | null = null;

  constructor() {
    // The second handler keeps a failed opening from surfacing as an unhandled rejection.
    void this.openDatabase().then(
      (database) => (this.opened = database),
      () => null,
    );
  }

  rotateImage(): never {
    return this.refuse();
  }

  resizeImage(): never {
    return this.refuse();
  }

  copyMedia(): never {
    return this.refuse();
  }

  savePicture(): never {
    return this.refuse();
  }

  getOrientationImage(): never {
    return this.refuse();
  }

  /** Emits the key of the new record. */
  saveMedia(blob: Blob, name: string, type: MediaPart, _addExtension = true): Observable<number> {
    console.log('saveMedia');
    return defer(async () => addRecord(await this.openDatabase(), { name, media: blob, type }));
  }

  removeMedia(key: number): Observable<void> {
    console.log('removeMedia');
    return defer(async () => {
      await (await this.openDatabase()).delete('main', key);
      console.log('remove media');
    });
  }

  isUrl(text: string): boolean {
    return /https?:\/\/\S/.test(text);
  }

  /** Emits the content as a blob or as a data address ("base64"); a web address as it is. */
  loadMedia(
    record: MediaReference,
    returnType = 'Blob',
  ): Observable<Blob | string | null | undefined> {
    const name = record.assetName ?? record.fileName;
    console.log('loadMedia', name);
    // A captured blob, a web address and a missing name are handed back without touching the
    // database. An empty `assetName` does not fall back to `fileName`, since `??` skips only null
    // and undefined.
    if (!name || typeof name !== 'string' || this.isUrl(name)) {
      return of(name);
    }
    return defer(() => this.findMedia(name)).pipe(
      concatMap((media) => {
        // Null for a missing record passes through with any return type, so the error below can
        // only appear once content was found.
        if (!media || returnType === 'Blob') {
          return of(media);
        }
        if (returnType === 'base64') {
          return FileManagerCommon.convertToBase64(media);
        }
        throw new Error('returnType should be Blob or base64');
      }),
    );
  }

  getMediaDatabase(): Observable<MediaDatabase> {
    return from(this.openDatabase());
  }

  /** Emits the key of the project's asset, or null. */
  getExistingAsset({ name }: { name: string }): Observable<number | null> {
    // Built at the call, not at subscription: code 1234 and name logo give ASSET_1234_logo.
    const storedName = `ASSET_${StaticConfig.configCode}_${name}`;
    return defer(async () => {
      try {
        const key = await (await this.openDatabase()).getKeyFromIndex('main', 'name', storedName);
        return key ?? null;
      } catch {
        console.log(`Asset with name "${storedName}" not found in local db`);
        return null;
      }
    });
  }

  dispose(retry = true): void {
    // While the database is not open yet, one more attempt follows after the delay. It passes
    // false, so it never schedules another.
    if (this.opened) {
      this.opened.close();
    } else if (retry) {
      setTimeout(() => this.dispose(false), DISPOSE_RETRY_MILLISECONDS);
    } else {
      console.log('db not yet open - after 500ms');
    }
  }

  private async findMedia(name: string): Promise<Blob | null> {
    let record: MediaRecord | undefined;
    try {
      // A failed opening or read ends as null, like a missing record, so `loadMedia` does not fail
      // on it.
      record = await (await this.openDatabase()).getFromIndex('main', 'name', name);
    } catch {
      console.warn(`Media with id ${name} not found in local db`);
      return null;
    }
    // A record may hold its content under either field; `media` wins.
    const media = record?.media ?? record?.blob ?? null;
    if (!record) {
      console.error(`Media ${name} not found in database`);
    } else if (!media) {
      console.error(`Media ${name} found in database but without valid media field`);
    }
    return media;
  }

  private refuse(): never {
    throw new Error('not implemented in web yet');
  }
}
