import { Injectable } from '@angular/core';
import { Config } from '#lib/shared/config';
import { platform } from '#platform';
import { StorageAbstract } from './storage-abstract';

/** Projects read the token of the signed-in user as a setting, but it is a secret. */
function placeOf(key: string): typeof platform.settings {
  return key.endsWith('_cognitoToken') ? platform.tokens : platform.settings;
}

/** Keeps settings in the browser's local storage or in the phone's application settings. */
@Injectable({ providedIn: 'root' })
export class StorageService extends StorageAbstract {
  setItem(key: string, value: unknown): void {
    const text = JSON.stringify(value) as string | undefined;
    if (text === undefined) {
      this.removeItem(key);
    } else {
      placeOf(key).set(key, text);
    }
  }

  getItem(key: string): unknown {
    const text = placeOf(key).get(key);
    // The phone's shell may leave an entry empty.
    const isMissing = Config.IS_MOBILE_NATIVE ? !text : text === null;
    return isMissing ? null : JSON.parse(text as string);
  }

  removeItem(key: string): void {
    placeOf(key).remove(key);
  }

  key(position: number): string | null {
    if (Config.IS_MOBILE_NATIVE) {
      throw new Error('Method not implemented.');
    }
    return this.getAllKeys()[position] ?? null;
  }

  clear(): void {
    this.getAllKeys().forEach((key) => this.removeItem(key));
  }

  length(): number {
    return this.getAllKeys().length;
  }

  getAllKeys(): string[] {
    return platform.settings.keys();
  }
}
