import { Injectable, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { defer, fromEvent, merge, retry, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import type { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { TIMERS } from '#lib/shared/timers';

/** Brings the component of a kind to an element that is on the screen before it. */
@Injectable({ providedIn: 'root' })
export class AwaitedKindService {
  private readonly translateService = inject(TranslateService);

  /** Emits once the component is there. Until then the place says what is missing, after a first failure. */
  wait(component: KindComponent, place: HTMLElement): Observable<unknown> {
    return defer(() => component.load()).pipe(
      retry({
        delay: () => {
          place.textContent = this.translateService.instant('kind_not_loaded') as string;
          return merge(fromEvent(window, 'online'), timer(TIMERS.kindRetry));
        },
      }),
    );
  }
}
