/*
 * Films a video on a phone, writes it to a file and then announces it. The path is chosen before
 * the camera opens, and the announcement waits for the write, so that a question is not told of a
 * file that is still missing.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { concatMap, from, map, tap } from 'rxjs';
import type { Observable } from 'rxjs';
import { holdScreen } from '#lib/actions/capture/hold-screen';
import { openCamera } from '#lib/actions/capture/open-camera';
import { tellNotKept } from '#lib/actions/capture/tell-not-kept';
import type { Context, VideoData } from '#lib/config-forms/definitions/context';
import { platform } from '#platform';
import { TakeVideoCommonService } from './take-video.service.common';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    takeVideoService: TakeVideoService;
  }
}

@Injectable({ providedIn: 'root' })
export class TakeVideoService extends TakeVideoCommonService {
  private readonly translateService = inject(TranslateService);

  takeVideo(videoPrefix: string | null, context: Context): Observable<VideoData> {
    const videoPath = `videos/${this.getFileName(videoPrefix)}`;
    // The tap stands before the write and so logs the camera's errors, not those of storing the
    // video.
    return openCamera({ use: 'video' }).pipe(
      tap({ error: (error: unknown) => console.error('error video recorder', error) }),
      concatMap(({ video }) => this.keep(videoPath, video as Blob, context)),
      map(() => {
        // The context gets what announce returns, the path and the question's key, without the
        // controlId that goes into the event.
        context.videoData = this.announce({ videoPath }, context);
        return context.videoData;
      }),
    );
  }

  /** What no question waits for belongs to whoever asked for it, and stays. */
  private keep(path: string, video: Blob, context: Context): Observable<unknown> {
    const { files } = platform;
    // Called once the film is there, because the promise starts writing as soon as it is made.
    return from(
      context.formFieldKeyToUpdate
        ? files.writeTemporary({ [path]: video })
        : files.write(path, video),
    ).pipe(tellNotKept(this.translateService), holdScreen());
  }
}
