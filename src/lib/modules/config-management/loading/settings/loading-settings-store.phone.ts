import { Injectable } from '@angular/core';
import type { LoadingSettings } from './loading-settings';
import { LoadingSettingsStoreCommon } from './loading-settings-store.common';

/** Stores the loading settings as plain JSON, which the phone's shell reads too. */
@Injectable({ providedIn: 'root' })
export class LoadingSettingsStore extends LoadingSettingsStoreCommon {
  protected override write(): void {
    // The disk answers later: a failure is that of an earlier write, and says nothing of this one.
    this.writeNow(1);
  }

  protected override pack(settings: LoadingSettings): unknown {
    return settings;
  }

  protected override unpack(stored: unknown): LoadingSettings {
    return stored as LoadingSettings;
  }
}
