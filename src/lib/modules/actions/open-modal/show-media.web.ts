import { combineLatest, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { LocalFile } from '#lib/storage/files/media-value';
import { MEDIA_VIEWER } from '#variant/elements/media-viewer/media-viewer';

/** Shows a kept picture in a dialog. Emits when the dialog is open, and fails without a picture. */
export function showMedia(picture: LocalFile | undefined): Observable<void> {
  if (!picture) {
    throw new Error('The media has no picture to show');
  }
  const fileManager = StaticServiceAccessor.getService('fileManagerService');
  return combineLatest([fileManager.loadFile(picture), MEDIA_VIEWER.get()]).pipe(
    map(([file, component]) => {
      if (!file?.fileBlob) {
        throw new Error(`There is no file ${picture.fileName} to show`);
      }
      const address = URL.createObjectURL(file.fileBlob);
      StaticServiceAccessor.getService('matDialog')
        .open(component, {
          data: { media: { thumb: address } },
          label: picture.fileName,
          width: '500px',
        })
        .closed.subscribe(() => URL.revokeObjectURL(address));
    }),
  );
}
