// Stands in the web player for `@angular/router`, which is fifteen times as large. See `tsconfig.web.json`.
import { APP_BOOTSTRAP_LISTENER, inject, makeEnvironmentProviders } from '@angular/core';
import type { EnvironmentProviders } from '@angular/core';
import { Router } from './router';
import { ROUTES } from './routes';
import type { Routes } from './routes';

export { NavigationStart, Router } from './router';
export { ActivatedRoute, RouterOutlet } from './router-outlet';
export { ROUTES, type Routes } from './routes';

/**
 * Routes are a multi provider because `RouteFinder` expects a list of route lists and flattens it.
 */
export function provideRouter(routes: Routes): EnvironmentProviders {
  return makeEnvironmentProviders([
    { provide: ROUTES, multi: true, useValue: routes },
    {
      provide: APP_BOOTSTRAP_LISTENER,
      multi: true,
      // The router is injected while the factory runs, where injection is allowed. Angular calls
      // the returned function after the root component is mounted, so its outlet is already there
      // for the first address.
      useFactory: () => {
        const router = inject(Router);
        return () => router.initialNavigation();
      },
    },
  ]);
}
