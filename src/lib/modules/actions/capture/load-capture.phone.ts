import { platform } from '#platform';
import type { CameraUse } from '#platform';

/** Loads the camera page and what works in it, since the network may be gone when the user gets there. */
export async function loadCapture(use: CameraUse): Promise<void> {
  platform.pictures.prepare();
  await Promise.all([platform.camera.prepare(use), import('./camera-page.component')]);
}
