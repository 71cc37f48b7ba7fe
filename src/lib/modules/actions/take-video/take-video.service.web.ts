/*
 * Has the user film or choose a video in a dialog and announces it as a file in memory. Room is
 * reserved for the file first, and the announcement follows when that succeeds.
 */
import { Injectable, inject } from '@angular/core';
import { concatMap, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { TakenMedia } from '#lib/actions/capture/dialog-take-media.component';
import { MediaDialogService } from '#lib/actions/capture/media-dialog.service';
import type { Context, VideoData } from '#lib/config-forms/definitions/context';
import { TakeVideoCommonService } from './take-video.service.common';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    takeVideoService: TakeVideoService;
  }
}

const MP4 = { type: 'video/mp4' };

@Injectable({ providedIn: 'root' })
export class TakeVideoService extends TakeVideoCommonService {
  private readonly mediaDialog = inject(MediaDialogService);

  takeVideo(videoPrefix: string | null, context: Context): Observable<VideoData | null> {
    // Fixed before the dialog opens, so a later request with another prefix does not rename this
    // video.
    const name = this.getFileName(videoPrefix);
    return this.mediaDialog
      .open('video')
      .pipe(concatMap((result) => (result ? this.sendResult(result, context, name) : of(null))));
  }

  /**
   * Without a name, the file gets the prefix of the last request that had one.
   */
  sendResult(
    result: TakenMedia,
    context: Context,
    name = this.getFileName(null),
  ): Observable<VideoData> {
    console.log('sendResult', result);
    // A result without a blob still gives a file, with a size of 0.
    const videoBlob = new File(result.videoBlob ? [result.videoBlob] : [], name, MP4);
    return this.mediaDialog
      .reserveRoom([videoBlob])
      .pipe(map(() => this.announce({ videoBlob }, context)));
  }
}
