import { Injectable, inject } from '@angular/core';
import { defer, firstValueFrom } from 'rxjs';
import type { Observable } from 'rxjs';
import { platform } from '#platform';
import { FileManagerService } from '#variant/storage/files/file-manager.service';
import { MediaService } from '#variant/storage/files/media.service';
import type { Context, PictureData } from '#lib/config-forms/definitions/context';

const FOLDER = 'app/pictures';
const LONGEST_SIDE = 1200;

/** Lets the user choose a picture from the gallery of the phone. Nothing calls it yet. */
@Injectable({ providedIn: 'root' })
export class ImagePickerService {
  private readonly mediaService = inject(MediaService);

  /** Emits the copies of the first chosen picture, also in the context, then ends. Fails when none is chosen. */
  imagePicker(mode: 'single' | 'multiple', context: Context): Observable<PictureData> {
    return defer(async () => {
      const [picture] = await platform.gallery.choose(mode === 'multiple');
      if (!picture) {
        throw new Error('No picture was chosen');
      }
      context.pictureData = await this.keep(picture);
      return context.pictureData;
    });
  }

  private async keep(picture: File): Promise<PictureData> {
    const name = `${FOLDER}/${FileManagerService.getMediaFromDeviceTmpName()}`;
    const [picturePath, padPath] = [`${name}.png`, `${name}_pad.png`];
    await platform.files.write(picturePath, picture);
    const pictureOrientation = await firstValueFrom(
      this.mediaService.getOrientationImage(picturePath),
    );
    const resize = (path: string, maxDim: number) =>
      firstValueFrom(this.mediaService.resizeImage(picturePath, path, { maxDim }));
    await resize(picturePath, LONGEST_SIDE);
    await resize(padPath, screen.width * devicePixelRatio);
    return { picturePath, padPath, thumbPath: `${name}_thumb.png`, pictureOrientation };
  }
}
