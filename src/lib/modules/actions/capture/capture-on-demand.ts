import { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';
import type { CameraUse } from '#platform';
import { loadCapture } from '#variant/actions/capture/load-capture';

/** What an action takes pictures, videos or codes with. It comes with the first page that names the action. */
export function captureOnDemand(use: CameraUse): ClassOnDemand<unknown> {
  return new ClassOnDemand(() => loadCapture(use));
}
