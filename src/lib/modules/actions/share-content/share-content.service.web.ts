/*
 * Shows a toast with the content instead of sharing it. The picture stays the path that the action
 * evaluated, since `loadPicture` reads no file here, so the notice can print it.
 */
import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    shareContentService: ShareContentService;
  }
}

const NOTICE = 'Partage du contenu avec les applications le permettant';

/** Says what a phone would share. */
@Injectable({ providedIn: 'root' })
export class ShareContentService {
  private readonly translateService = inject(TranslateService);

  loadPicture(picture: string): Observable<string> {
    return of(picture);
  }

  /**
   * Unlike the phone's variant, this one accepts a call without any content. A missing part
   * appears as null: the text hello alone gives "hello" "null" after the notice.
   */
  shareImageAndText(_subject: string | null, picture?: unknown, text?: string): void {
    const notice = this.translateService.instant(NOTICE) as string;
    platform.device.showToast(
      `${notice} "${text ?? null}" "${picture ?? null}"`,
      TIMERS.shareNotice,
    );
  }
}
