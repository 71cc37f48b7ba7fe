/*
 * Supplies the browser's way of writing, packing and unpacking to the common store of loading
 * settings.
 */
import { Injectable } from '@angular/core';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import type { LoadingSettings } from './loading-settings';
import { LoadingSettingsStoreCommon } from './loading-settings-store.common';

/** Stores the loading settings compressed, since a browser gives little room. */
@Injectable({ providedIn: 'root' })
export class LoadingSettingsStore extends LoadingSettingsStoreCommon {
  /**
   * Nothing is put off here: the settings are written within the call.
   */
  protected override write(): void {
    this.writeNow();
  }

  protected override pack(settings: LoadingSettings): unknown {
    return NsDependencies.lzString.compress(JSON.stringify(settings));
  }

  /**
   * Must stay the exact reverse of pack. JSON.parse throws when the decompressed text is no JSON,
   * and nothing catches that here.
   */
  protected override unpack(stored: unknown): LoadingSettings {
    return JSON.parse(NsDependencies.lzString.decompress(stored as string)) as LoadingSettings;
  }
}
