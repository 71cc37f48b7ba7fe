import { InjectionToken, inject, isDevMode } from '@angular/core';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';

/** Tells developers, before the text of each label, that a code package runs, and not the library built in. */
export const BUILD_MARKER = new InjectionToken<string>('BUILD_MARKER', {
  providedIn: 'root',
  factory: () => {
    const isBuiltIn = inject(ConfigLocalStorageService).getLoadingCodeMode() === 'localLazyLoad';
    return isDevMode() && !isBuiltIn ? 'TEST1 ' : '';
  },
});
