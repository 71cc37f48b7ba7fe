import { NgZone, inject } from '@angular/core';
import { takeUntilDestroyed } from '@angular/core/rxjs-interop';
import { platform } from '#platform';

/**
 * Has a page answer the back button of the phone while it is there. Called when the page is made. A press
 * while something is open over the page closes that instead.
 */
export function onBackPress(answer: () => void): void {
  const zone = inject(NgZone);
  platform.device.backPress.pipe(takeUntilDestroyed()).subscribe((press) => {
    press.preventDefault();
    // The press comes from outside, and the screen has to show what it changes.
    zone.run(() => leaveDialog() || answer());
  });
}

/**
 * Leaves what was opened last over the page, as Escape does it. What has to be answered stays. Answers
 * whether there was anything.
 */
export function leaveDialog(): boolean {
  const dialog = [...document.querySelectorAll<HTMLDialogElement>('dialog[open]')].at(-1);
  if (
    dialog &&
    dialog.getAttribute('closedby') !== 'none' &&
    dialog.dispatchEvent(new Event('cancel', { cancelable: true }))
  ) {
    dialog.close();
  }
  return !!dialog;
}
