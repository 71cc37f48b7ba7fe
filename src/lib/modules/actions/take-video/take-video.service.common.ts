import { inject } from '@angular/core';
import type { Observable } from 'rxjs';
import { getCaptureTarget } from '#lib/actions/capture/capture-target';
import type { Context, VideoData } from '#lib/config-forms/definitions/context';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { nextFileTime } from '#lib/storage/files/file-time';

/** Has the user film a video, and tells the media questions of it. */
export abstract class TakeVideoCommonService {
  /** Of the last request that had one. */
  videoPrefix = '';

  private readonly transferService = inject(TransferService);

  /** Emits the video's data when it is kept and announced, or null when the user gave up in a browser, then ends. */
  abstract takeVideo(videoPrefix: string | null, context: Context): Observable<VideoData | null>;

  protected getFileName(videoPrefix: string | null): string {
    this.videoPrefix = videoPrefix || this.videoPrefix;
    return `${this.videoPrefix}${nextFileTime()}.mp4`;
  }

  protected announce(file: VideoData, context: Context): VideoData {
    const { questionKey, controlId } = getCaptureTarget(context);
    const data = { ...file, questionKey };
    this.transferService.sendDynamicEvent({ type: 'VideoTaken', data: { ...data, controlId } });
    return data;
  }
}
