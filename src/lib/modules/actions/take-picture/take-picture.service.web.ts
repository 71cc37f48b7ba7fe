import { Injectable, inject } from '@angular/core';
import { concatMap, map, of, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { getCaptureTarget } from '#lib/actions/capture/capture-target';
import type { TakenMedia } from '#lib/actions/capture/dialog-take-media.component';
import { MediaDialogService } from '#lib/actions/capture/media-dialog.service';
import type { Context } from '#lib/config-forms/definitions/context';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { FileManagerService } from '#variant/storage/files/file-manager.service';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    takePictureService: TakePictureService;
  }
}

const PNG = { type: 'image/png' };

/** Has the user take or choose a picture, and tells the media questions of it. */
@Injectable({ providedIn: 'root' })
export class TakePictureService {
  /** Of the last request that named one. Pictures keep their size in a browser. */
  pictureMaxDimension = 1200;

  private readonly mediaDialog = inject(MediaDialogService);
  private readonly transferService = inject(TransferService);

  /** Emits when the dialog is done with, and a picture in it announced, then ends. */
  takePicture(
    _folder: string,
    _drawing: boolean,
    pictureMaxDimension: number,
    context: Context,
  ): Observable<unknown> {
    this.pictureMaxDimension = pictureMaxDimension || this.pictureMaxDimension;
    return this.mediaDialog
      .open('picture')
      .pipe(concatMap((result) => (result ? this.sendResult(result, context) : of(null))));
  }

  /** The thumbnail is the picture itself. */
  sendResult({ pictureBlob }: TakenMedia, context: Context): Observable<unknown> {
    const name = FileManagerService.getMediaFromDeviceTmpName();
    const content = pictureBlob ? [pictureBlob] : [];
    const picture = new File(content, `${name}.png`, PNG);
    const thumb = new File(content, `${name}_thumb.png`, PNG);
    return this.mediaDialog.reserveRoom([picture, thumb]).pipe(
      map(() => ({ pictureBlob: picture, thumbBlob: thumb, ...getCaptureTarget(context) })),
      tap((data) => this.transferService.sendDynamicEvent({ type: 'PictureTaken', data })),
    );
  }
}
