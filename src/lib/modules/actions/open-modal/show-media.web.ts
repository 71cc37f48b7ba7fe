import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { LocalFile } from '#lib/storage/files/media-value';
import { NsDependencies } from '#variant/shared/ns-dependencies';

/** Shows a kept picture in a dialog. Emits when the dialog is open, and fails without a picture. */
export function showMedia(picture: LocalFile | undefined): Observable<void> {
  const component = NsDependencies.dialogShowMediaComponent;
  if (!picture || !component) {
    throw new Error(picture ? 'There is no dialog for media' : 'The media has no picture to show');
  }
  const fileManager = StaticServiceAccessor.getService('fileManagerService');
  return fileManager.loadFile(picture).pipe(
    map((file) => {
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
