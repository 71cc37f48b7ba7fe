/*
 * Merges changes into the loading record through the store's own change method.
 */
import type { LoadingRecord } from './loading-settings';
import type { LoadingSettingsStoreCommon } from './loading-settings-store.common';

export function changeLoading(store: LoadingSettingsStoreCommon, change: LoadingRecord): void {
  store.change((settings) => {
    // Fields that the change does not name keep their values.
    settings.loading = { ...settings.loading, ...change };
  });
}
