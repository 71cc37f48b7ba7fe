/*
 * Defers loading the camera and scanner modules until they are needed, then hands the work to
 * them. Opening prepares first, so a scanner that can't load fails before the camera is switched
 * on.
 */
import type { Camera, CameraSide, CameraUse, OpenCamera, ScannedCode } from '../platform';

const loadCamera = () => import('./live-camera');
const loadReader = () => import('./barcode-reader');

/** The camera of a browser. What works it comes with the first use. */
export class BrowserCamera implements Camera {
  async prepare(use: CameraUse): Promise<void> {
    try {
      await loadCamera();
      if (use === 'code') {
        await (await loadReader()).prepareReader();
      }
    } catch (error) {
      // Callers see one error name, whatever went wrong while loading.
      throw new DOMException(String(error), 'NetworkError');
    }
  }

  async open(use: CameraUse, side: CameraSide = 'back'): Promise<OpenCamera> {
    await this.prepare(use);
    return (await loadCamera()).openCamera(use, side);
  }

  async readCode(picture: Blob): Promise<ScannedCode | null> {
    return (await loadReader()).readCode(picture);
  }
}
