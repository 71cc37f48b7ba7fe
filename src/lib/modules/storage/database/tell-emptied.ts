import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';

/** Tells the user that all is gone that the device kept, and has the page show that. */
export function tellEmptied(): void {
  const text = StaticServiceAccessor.getService('translateService').instant('storage_emptied');
  platform.device.showToast(text as string, TIMERS.storageToast);
  const event = { type: 'ReloadList', data: {} } as const;
  StaticServiceAccessor.getService('transferService').sendDynamicEvent(event);
}
