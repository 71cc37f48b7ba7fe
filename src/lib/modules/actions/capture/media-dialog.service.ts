import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { concatMap, defer } from 'rxjs';
import type { Observable } from 'rxjs';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import type { TakenMedia } from './dialog-take-media.component';
import { fetchDialog } from './fetch-dialog';

/** Has the user take or choose a file in a browser. */
@Injectable({ providedIn: 'root' })
export class MediaDialogService {
  private readonly overlayService = inject(OverlayService);
  private readonly translateService = inject(TranslateService);

  /** Emits what the dialog gave when it closes, undefined when the user gave up, then ends. */
  open(type: 'picture' | 'video'): Observable<TakenMedia | undefined> {
    return defer(() => fetchDialog(() => import('./dialog-take-media.component'))).pipe(
      concatMap(
        ({ DialogTakeMediaComponent }) =>
          this.overlayService.open<{ type: string }, TakenMedia>(DialogTakeMediaComponent, {
            data: { type },
            label: this.translateService.instant(
              type === 'picture' ? 'Take Picture' : 'Take Video',
            ),
            width: '500px',
          }).closed,
      ),
    );
  }

  /** Emits when the browser has room for what was taken. */
  reserveRoom(files: File[]): Observable<unknown> {
    return defer(() => import('./reserve-room')).pipe(
      concatMap(({ reserveRoom }) => reserveRoom(files)),
    );
  }
}
