/*
 * Gets the content of a picture, gives it an object URL and opens the dialog on that. A capture
 * already carries its blob, while a kept file is loaded by the file manager. The URL lives as long
 * as the dialog.
 */
import { combineLatest, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { CapturedFile, LocalFile } from '#lib/storage/files/media-value';
import { MEDIA_VIEWER } from '#variant/shared/dialogs/media-viewer/media-viewer';

/** Shows a picture in a dialog, kept or just taken. Emits when it is open, and fails without a picture. */
export function showMedia(picture: LocalFile | CapturedFile | undefined): Observable<void> {
  // This throws at the call and not through the observable. `OpenModal` calls it within
  // `concatMap`, which turns the throw into an error of the stream.
  if (!picture) {
    throw new Error('The media has no picture to show');
  }
  const { fileWeb } = picture as CapturedFile;
  const kept = picture as LocalFile;
  const content = fileWeb
    ? of({ fileBlob: fileWeb })
    : StaticServiceAccessor.getService('fileManagerService').loadFile(kept);
  return combineLatest([content, MEDIA_VIEWER.get()]).pipe(
    map(([file, component]) => {
      if (!file?.fileBlob) {
        throw new Error(`There is no file ${kept.fileName} to show`);
      }
      // The URL is made after the check, so a failed load leaves none to release.
      const address = URL.createObjectURL(file.fileBlob);
      StaticServiceAccessor.getService('matDialog')
        .open(component, {
          data: { media: { thumb: address } },
          label: kept.fileName ?? '',
          width: '500px',
        })
        .closed.subscribe(() => URL.revokeObjectURL(address));
    }),
  );
}
