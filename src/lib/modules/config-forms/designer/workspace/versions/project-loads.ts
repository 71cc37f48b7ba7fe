import { defer, filter } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';

/** Emits each time a project has been loaded, and at once when one is there. Edits load nothing. */
export const projectLoads = defer(() =>
  StaticConfig.configLoading.pipe(
    filter((state, index) => state === 'fullLoaded' || (index === 0 && state === 'fullReloaded')),
  ),
);
