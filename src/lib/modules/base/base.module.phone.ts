import '#lib/shared/utils/color-console.phone';
import '#lib/shared/log/console-error-hook';
import { NgModule, inject } from '@angular/core';
import { ROUTES } from '@angular/router';
import type { Routes } from '@angular/router';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { fetchKindsOfLastStart } from '#lib/config-management/loading/kinds-in-advance';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DynamicModule } from './dynamic.module';
import { LoadingPageComponent } from '#lib/dynamic/pages/loading-page/loading-page.component';
import { Config } from '#lib/shared/config';
import { ActionModule } from './action.module';
import { ConfigManagementModule } from './config-management.module';
import { DynamicPageComponent } from '#variant/dynamic/pages/dynamic-page/dynamic-page.component';
import { EnvironmentLoader } from '#lib/shared/environment/environment-loader.phone';

Config.PLATFORM_TARGET = Config.PLATFORMS.MOBILE_NATIVE;

const loadDebugPage = () =>
  import('#lib/dynamic/pages/debug-page/debug-page.component').then(
    ({ DebugPageComponent }) => DebugPageComponent,
  );

const PAGES: Routes = [
  { path: '', pathMatch: 'full', redirectTo: 'loading-page' },
  { path: 'loading-page', component: LoadingPageComponent },
  { path: 'debug-page', loadComponent: loadDebugPage },
  {
    path: 'performance-test-page',
    loadComponent: () =>
      import('#lib/dynamic/pages/performance-test-page/performance-test-page.component').then(
        ({ PerformanceTestPageComponent }) => PerformanceTestPageComponent,
      ),
  },
  {
    path: 'scan-test',
    loadComponent: () =>
      import('#lib/actions/scan-barcode/scan-page.component').then(
        ({ ScanPageComponent }) => ScanPageComponent,
      ),
  },
  { path: 'dynamic-page/:id', component: DynamicPageComponent },
];

/** Stands first among the modules, since some services ask for the environment when they are made. */
@NgModule()
class EnvironmentModule {
  constructor() {
    EnvironmentLoader.loadEnvironnement();
  }
}

/** The root of the player library, which the shell mounts under "main". */
@NgModule({
  imports: [EnvironmentModule, DynamicModule, ConfigManagementModule, ActionModule],
  // `RouterModule` would bring the links of the router, which no page uses.
  providers: [{ provide: ROUTES, multi: true, useValue: PAGES }],
})
export class BaseModule {
  constructor() {
    // Its streams say how far loading has come, which the shell asks before any page exists.
    inject(ConfigsManagerService);
    fetchKindsOfLastStart();
    console.log('js code version loaded', StaticConfig.jsCodeVersion, StaticConfig.jsCodeVersionId);
  }
}
