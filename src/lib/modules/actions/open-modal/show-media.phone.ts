/*
 * Finds the address of a picture and opens the viewer once both the address and the viewer
 * component have arrived. A capture is read from the device's files, and anything else, undefined
 * included, goes to the file manager.
 */
import { combineLatest, from, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { CapturedFile, LocalFile } from '#lib/storage/files/media-value';
import { MEDIA_VIEWER } from '#variant/shared/dialogs/media-viewer/media-viewer';
import { platform } from '#platform';

/** Shows a picture on the whole screen, kept or just taken. Emits when the viewer is open. */
export function showMedia(picture: LocalFile | CapturedFile | undefined): Observable<void> {
  // The casts change nothing at run time: the presence of `fileMobile` alone decides which kind it
  // is.
  const capture = (picture as CapturedFile | undefined)?.fileMobile;
  const kept = picture as LocalFile | undefined;
  const address = capture
    ? from(platform.files.url(capture.path))
    : StaticServiceAccessor.getService('fileManagerService').getMediaPath(kept);
  // The viewer opens for each pair of values, so both sources should emit once.
  return combineLatest([address, MEDIA_VIEWER.get()]).pipe(
    map(([mediaPath, component]) => {
      StaticServiceAccessor.getService('modalDialogService').open(component, {
        data: { mediaPath, type: 'picture' },
        label: capture?.name ?? kept?.fileName ?? '',
        place: 'everywhere',
      });
    }),
  );
}
