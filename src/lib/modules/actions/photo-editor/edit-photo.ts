import { concatMap, defer, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { Picture } from '#platform';

const LONGEST_SIDE = 2400;

/** Lets the user of a phone mark a picture. Emits the result, then ends; fails when he gives up. */
export function editPhoto(picture: Picture): Observable<Picture> {
  const translateService = StaticServiceAccessor.getService('translateService');
  const overlayService = StaticServiceAccessor.getService('modalDialogService');
  return defer(async () => {
    const { PhotoEditorComponent } = await import('./photo-editor.component');
    return { PhotoEditorComponent, photo: await prepare(picture) };
  }).pipe(
    concatMap(
      ({ PhotoEditorComponent, photo }) =>
        overlayService.open<ImageBitmap, Picture>(PhotoEditorComponent, {
          data: photo,
          label: translateService.instant('photo_editor'),
          place: 'everywhere',
        }).closed,
    ),
    map((edited) => {
      if (!edited) {
        throw new Error('User cancelled edit.');
      }
      return edited;
    }),
  );
}

/** Large enough to read small print, and small enough to be drawn at each move of a finger. */
async function prepare(picture: Picture): Promise<ImageBitmap> {
  const photo = await createImageBitmap(picture);
  const factor = LONGEST_SIDE / Math.max(photo.width, photo.height);
  if (factor >= 1) {
    return photo;
  }
  const smallPhoto = await createImageBitmap(photo, {
    resizeWidth: Math.round(photo.width * factor),
    resizeHeight: Math.round(photo.height * factor),
    resizeQuality: 'high',
  });
  photo.close();
  return smallPhoto;
}
