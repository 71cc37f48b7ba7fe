import { NgZone, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { platform } from '#platform';

/** Has a page answer the back button of the phone while it is there. Called when the page is made. */
export function onBackPress(answer: () => void): void {
  const zone = inject(NgZone);
  platform.device.backPress.pipe(takeUntilDestroyed()).subscribe((press) => {
    press.preventDefault();
    // The press comes from outside, and the screen has to show what it changes.
    zone.run(answer);
  });
}
