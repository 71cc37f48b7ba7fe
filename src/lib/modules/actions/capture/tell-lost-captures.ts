import { showToast } from '#lib/actions/display-toast/show-toast';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

/** Tells the user that captures came back without their files, and are left out. */
export function tellLostCaptures(): void {
  const translateService = StaticServiceAccessor.getService('translateService');
  showToast(translateService.instant('capture_lost'));
}
