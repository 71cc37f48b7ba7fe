import { showToast } from '#lib/actions/display-toast/show-toast';
import { getVisit } from '#lib/actions/framework/visit';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

/**
 * Fetches the dialog of a capture, which comes too late when the user has gone on. He reads it when it can't come:
 * the network may have gone before.
 */
export async function fetchDialog<Module>(dialog: () => Promise<Module>): Promise<Module> {
  const visit = getVisit();
  const module = await dialog().catch((error: unknown) => {
    showToast(StaticServiceAccessor.getService('translateService').instant('camera_not_loaded'));
    throw error;
  });
  if (visit !== getVisit()) {
    throw new Error('cancelled');
  }
  return module;
}
