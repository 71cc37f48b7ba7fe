import { InjectionToken, inject } from '@angular/core';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';

/** Stands before the text of each label and tells which code package runs. The one built in needs none. */
export const BUILD_MARKER = new InjectionToken<string>('BUILD_MARKER', {
  providedIn: 'root',
  factory: () =>
    inject(ConfigLocalStorageService).getLoadingCodeMode() === 'localLazyLoad' ? '' : 'TEST1 ',
});
