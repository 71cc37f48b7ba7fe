import { platform } from '#platform';
import type { CameraUse } from '#platform';

/** Loads the dialog of a capture and what works in it, since the network may be gone when the user gets there. */
export async function loadCapture(use: CameraUse): Promise<void> {
  platform.pictures.prepare();
  await Promise.all([
    platform.camera.prepare(use),
    use === 'code'
      ? import('#lib/actions/scan-barcode/scan-dialog.component')
      : Promise.all([import('./dialog-take-media.component'), import('./reserve-room')]),
  ]);
}
