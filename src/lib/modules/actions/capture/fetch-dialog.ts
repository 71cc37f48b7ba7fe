import { showToast } from '#lib/actions/display-toast/show-toast';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

/** Fetches the dialog of a capture. The user reads it when it can't come: the network may have gone before. */
export async function fetchDialog<Module>(dialog: () => Promise<Module>): Promise<Module> {
  try {
    return await dialog();
  } catch (error) {
    showToast(StaticServiceAccessor.getService('translateService').instant('camera_not_loaded'));
    throw error;
  }
}
