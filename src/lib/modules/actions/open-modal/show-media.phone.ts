import { combineLatest, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { LocalFile } from '#lib/storage/files/media-value';
import { MEDIA_VIEWER } from '#variant/elements/media-viewer/media-viewer';

/** Shows a kept picture on the whole screen. Emits when the viewer is open. */
export function showMedia(picture: LocalFile | undefined): Observable<void> {
  const fileManager = StaticServiceAccessor.getService('fileManagerService');
  return combineLatest([fileManager.getMediaPath(picture), MEDIA_VIEWER.get()]).pipe(
    map(([mediaPath, component]) => {
      StaticServiceAccessor.getService('modalDialogService').open(component, {
        data: { mediaPath, type: 'picture' },
        label: picture?.fileName ?? '',
        place: 'everywhere',
      });
    }),
  );
}
