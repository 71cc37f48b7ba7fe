import { isDevMode } from '@angular/core';
import { NavigationEnd } from '@angular/router';
import type { Router } from '@angular/router';
import { delay, first } from 'rxjs';

/** Has the browser keep the whole application for starts without a network, and newer versions of it. */
export function keepApplication(router: Router): void {
  if (isDevMode() || !navigator.serviceWorker) {
    return;
  }
  router.events
    .pipe(
      first((event) => event instanceof NavigationEnd && event.url.includes('/dynamic-page/')),
      // It must not slow the first page down.
      delay(2000),
    )
    .subscribe(() => {
      void keep();
      // The network may have gone before everything was kept. The next start may have none.
      addEventListener('online', keep);
    });
}

async function keep(): Promise<void> {
  try {
    // Phones ask for newer versions at this address for good.
    const registration = await navigator.serviceWorker.register('ngsw-worker.js');
    await registration.update();
  } catch (error) {
    console.warn('The application cannot be kept now', error);
  }
}
