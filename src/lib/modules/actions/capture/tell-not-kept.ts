import type { TranslateService } from '@ngx-translate/core';
import { tap } from 'rxjs';
import type { MonoTypeOperatorFunction } from 'rxjs';
import { showToast } from '#lib/actions/display-toast/show-toast';

/** Tells the user when what was taken can't be kept, while it can still be taken again. */
export function tellNotKept<Value>(
  translateService: TranslateService,
): MonoTypeOperatorFunction<Value> {
  return tap({
    error: (error: Partial<Error>) => {
      const isFull = error.name === 'QuotaExceededError';
      if (isFull && document.querySelector('app-refused-answers')) {
        // The form says already that nothing can be saved.
        return;
      }
      showToast(translateService.instant(isFull ? 'capture_no_room' : whyNotKept(error)));
    },
  });
}

/** The text for what could not be kept, though there is room. */
export function whyNotKept({ message }: Partial<Error>): string {
  return message === 'canvas_scrambled' ? message : 'capture_not_kept';
}
