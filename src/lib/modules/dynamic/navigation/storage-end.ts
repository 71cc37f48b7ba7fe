import { of } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';

/** An application that starts again in the same document follows it with its own services. */
let follower: object;

/**
 * Loads the page anew when only that gives it back its storage. Where something typed would be lost, the user
 * decides: who stays can still save it, and gets there with the next page.
 */
export function reloadAtStorageEnd(): void {
  const own = (follower = {});
  void platform.storageEnd.then(() => {
    if (own === follower) {
      const text = StaticServiceAccessor.getService('translateService').instant('storage_end');
      platform.device.showToast(text as string, TIMERS.storageToast);
      StaticConfig.currentPage.subscribe(reload);
    }
  });
}

function reload(): void {
  const { unsavedPage } = StaticServiceAccessor.getService('backButtonService');
  unsavedPage.leave(() => of(location.reload()), [document.body]).subscribe();
}
