import { Injectable } from '@angular/core';
import { of } from 'rxjs';
import type { Observable } from 'rxjs';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    shareContentService: ShareContentService;
  }
}

/** Says what a phone would share. */
@Injectable({ providedIn: 'root' })
export class ShareContentService {
  loadPicture(picture: string): Observable<string> {
    return of(picture);
  }

  shareImageAndText(_subject: string | null, picture?: unknown, text?: string): void {
    const notice = 'Partage du contenu avec les applications le permettant';
    platform.device.showToast(
      `${notice} "${text ?? null}" "${picture ?? null}"`,
      TIMERS.shareNotice,
    );
  }
}
