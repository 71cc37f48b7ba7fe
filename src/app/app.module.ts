/*
 * Starts the phone's shell in the page and can do so again after a restart. buildShell bootstraps
 * AppModule, whose constructor begins loading the player library, and ngDoBootstrap then puts the
 * outlet for the routes on the page. The module hands buildShell to the loading service under
 * BUILD_SHELL, so a restart can destroy this module and call the same function.
 */
import { provideHttpClient } from '@angular/common/http';
import { ErrorHandler, NgModule, NgModuleRef, inject } from '@angular/core';
import type { ApplicationRef, DoBootstrap } from '@angular/core';
import { BrowserModule, platformBrowser } from '@angular/platform-browser';
import { Router, RouterModule } from '@angular/router';
import type { Routes } from '@angular/router';
import { provideTranslations } from '#lib/base/translations';
import { AppErrorHandler } from '#lib/shared/log/app-error-handler';
import { provideChecks } from '#lib/shared/zone/checking-zone';
import { BUILD_SHELL, CodeLoadingService } from './code-loading.service';
import { InitComponent } from './init.component';
import { keepApplication } from './kept-application/keep-application';
import { RouterOutletComponent } from './router-outlet.component';
import { Utils } from './utils';

const ROUTES: Routes = [
  { path: '', pathMatch: 'full', component: InitComponent },
  { path: 'app-init/:type', component: InitComponent },
  {
    path: 'main',
    // The router calls this in an injection context, so inject works here, and only once a
    // navigation reaches "main".
    loadChildren: () => inject(CodeLoadingService).loadBaseModule(),
  },
];

/** The phone's shell: it stands before the player library is there, and mounts it. */
@NgModule({
  imports: [BrowserModule, RouterModule.forRoot(ROUTES)],
  providers: [
    provideHttpClient(),
    provideTranslations(),
    { provide: ErrorHandler, useClass: AppErrorHandler },
    { provide: BUILD_SHELL, useValue: buildShell },
    CodeLoadingService,
  ],
})
export class AppModule implements DoBootstrap {
  constructor() {
    Utils.setEnvironment();
    inject(CodeLoadingService).manageFirstLoad();
    // Kept in a static field because the service goes away with its module, while a restart needs
    // the reference to destroy it.
    CodeLoadingService.lastBootstrappedModule = inject(NgModuleRef);
    keepApplication(inject(Router));
  }

  ngDoBootstrap(application: ApplicationRef): void {
    application.bootstrap(RouterOutletComponent);
  }
}

/** Starts the shell in the document, at first and after a restart. */
export function buildShell(): Promise<NgModuleRef<AppModule>> {
  const host = 'app-router-outlet';
  // Destroying the application also removes its host element, so a restart has to put a new one in
  // before it bootstraps.
  if (!document.querySelector(host)) {
    document.body.prepend(document.createElement(host));
  }
  return platformBrowser().bootstrapModule(AppModule, {
    applicationProviders: [provideChecks()],
  });
}
