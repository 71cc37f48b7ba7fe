import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { LocalFile } from '#lib/storage/files/media-value';
import { NsDependencies } from '#variant/shared/ns-dependencies';

/** Shows a kept picture on the whole screen. Emits when the viewer is open. */
export function showMedia(picture: LocalFile | undefined): Observable<void> {
  const component = NsDependencies.showMediaModalComponent;
  if (!component) {
    throw new Error('There is no viewer for media');
  }
  const fileManager = StaticServiceAccessor.getService('fileManagerService');
  return fileManager.getMediaPath(picture).pipe(
    map((mediaPath) => {
      StaticServiceAccessor.getService('modalDialogService').open(component, {
        data: { mediaPath, type: 'picture' },
        label: picture?.fileName ?? '',
        place: 'everywhere',
      });
    }),
  );
}
