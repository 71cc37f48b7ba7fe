import { NgModule, inject } from '@angular/core';
import { ROUTES } from '@angular/router';
import type { Routes } from '@angular/router';
import '#lib/shared/log/console-error-hook';
import { ConfigsManagerService } from '#lib/config-management/loading/configs-manager.service';
import { fetchKindsOfLastStart } from '#lib/config-management/loading/kinds-in-advance';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DynamicModule } from './dynamic.module';
import { LoadingPageComponent } from '#lib/dynamic/pages/loading-page/loading-page.component';
import { Config } from '#lib/shared/config';
import { ActionModule } from './action.module';
import { ConfigManagementModule } from './config-management.module';
import { DynamicPageComponent } from '#variant/dynamic/pages/dynamic-page/dynamic-page.component';
import { EnvironmentLoader } from '#lib/shared/environment/environment-loader.web';
import { AppComponent } from './web-host/app.component';

Config.PLATFORM_TARGET = Config.PLATFORMS.WEB;

const loadDebugPage = () =>
  import('#lib/dynamic/pages/debug-page/debug-page.component').then(
    ({ DebugPageComponent }) => DebugPageComponent,
  );

const loadDesigner = () =>
  import('#lib/config-forms/designer/designer.component').then(
    ({ DesignerComponent }) => DesignerComponent,
  );

const loadCodeVersions = () =>
  import('#lib/config-forms/designer/workspace/code-versions/manage-code-versions.component').then(
    ({ ManageCodeVersionsComponent }) => ManageCodeVersionsComponent,
  );

/** The designer shows the player in a frame of its own. The module has read the environment by now. */
const createPages = (): Routes => [
  ...(EnvironmentLoader.env.configDisplay
    ? [{ path: 'manage-code-versions', loadComponent: loadCodeVersions }]
    : []),
  {
    path: '',
    ...(EnvironmentLoader.env.configDisplay
      ? { loadComponent: loadDesigner }
      : { component: AppComponent }),
    children: [
      { path: 'loading-page', component: LoadingPageComponent },
      { path: 'debug-page', loadComponent: loadDebugPage },
      { path: 'dynamic-page/:id', component: DynamicPageComponent },
    ],
  },
];

/** The root of the player library, which a host mounts under "main". */
@NgModule({
  imports: [DynamicModule, ConfigManagementModule, ActionModule],
  // `RouterModule` would bring the links of the router, which no page uses.
  providers: [{ provide: ROUTES, multi: true, useFactory: createPages }],
})
export class BaseModule {
  constructor() {
    EnvironmentLoader.loadEnvironnement();
    // Its streams say how far loading has come, which the host asks before any page exists.
    inject(ConfigsManagerService);
    fetchKindsOfLastStart();
    console.log('js code version loaded', StaticConfig.jsCodeVersion, StaticConfig.jsCodeVersionId);
  }
}
