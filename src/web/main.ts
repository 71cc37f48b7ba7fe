/*
 * Starts the platform and stores the environment side by side, and mounts the application when
 * both are done. The library reads that environment from the settings, so mounting must not come
 * first. Once mounted, the router is watched for the moment to keep the page for the next visit.
 */
import { provideHttpClient } from '@angular/common/http';
import { ErrorHandler } from '@angular/core';
import { bootstrapApplication } from '@angular/platform-browser';
import { NavigationStart, Router, provideRouter } from '@angular/router';
import { first } from 'rxjs';
import { ENVIRONMENT_SETTING } from '#lib/shared/environment/build-environment';
import type { StoredEnvironment } from '#lib/shared/environment/build-environment';
import { storeInstallation } from '#lib/shared/environment/installation';
import { showStartFailure } from '#lib/base/start-failure';
import { provideTranslations } from '#lib/base/translations';
import { AppErrorHandler } from '#lib/shared/log/app-error-handler';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import { platform } from '#platform';
import { HostComponent, ROUTES } from './host.component';
import { keepPage } from './start/kept-page/kept-page';

/** The library finds its environment in the settings when it is mounted. */
async function storeEnvironment(): Promise<void> {
  // `earlyAnswers` has to be set before this runs. If its request failed, the await throws here
  // and the start ends in `showStartFailure`. The installation is split off, because it is stored
  // apart from the rest.
  const { installation = {}, ...environment } = await earlyAnswers!.environment;
  const stored: StoredEnvironment = { environment };
  storeInstallation(installation);
  platform.settings.set(ENVIRONMENT_SETTING, JSON.stringify(stored));
}

/** Behind the first page. What fails there is tried again at the next visit. */
function keepPageLater(router: Router): void {
  const isFirstPage = (event: unknown) =>
    event instanceof NavigationStart && event.url.includes('/dynamic-page/');
  // `first` ends the subscription after one match, so later pages do not start the work again.
  router.events
    .pipe(first(isFirstPage))
    .subscribe(() => setTimeout(() => keepPage().catch(() => null), 2000));
}

// The last catch covers each step of the chain, but not `keepPage`, whose failures are swallowed
// where it is called.
Promise.all([platform.start(), storeEnvironment()])
  .then(() =>
    bootstrapApplication(HostComponent, {
      providers: [
        provideChecks(),
        provideRouter(ROUTES),
        provideHttpClient(),
        provideTranslations(),
        { provide: ErrorHandler, useClass: AppErrorHandler },
      ],
    }),
  )
  .then(({ injector }) => keepPageLater(injector.get(Router)))
  .catch(showStartFailure);
