import { concatMap, defer, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { CameraPageData, Capture } from './camera-page.component';
import { fetchDialog } from './fetch-dialog';

/**
 * Has the user take something with the camera of a phone. Emits what was taken, then ends. Fails with
 * "cancelled", or with the reason why there is no camera.
 */
export function openCamera(data: CameraPageData): Observable<Capture> {
  const translateService = StaticServiceAccessor.getService('translateService');
  const overlayService = StaticServiceAccessor.getService('modalDialogService');
  return defer(() => fetchDialog(() => import('./camera-page.component'))).pipe(
    concatMap(
      ({ CameraPageComponent }) =>
        overlayService.open<CameraPageData, Capture>(CameraPageComponent, {
          data,
          label: translateService.instant(`camera_${data.use}`),
          place: 'everywhere',
        }).closed,
    ),
    map((capture) => {
      if (!capture || capture.problem) {
        const message = capture ? translateService.instant(capture.problem ?? '') : 'cancelled';
        throw new Error(message, { cause: capture?.problem });
      }
      return capture;
    }),
  );
}
