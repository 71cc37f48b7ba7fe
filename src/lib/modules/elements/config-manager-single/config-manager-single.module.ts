/*
 * Registers the ConfigManagerSingle block with its definition and a loader for its component. The
 * component's code is fetched when the loader is called, not when this module is, and the name
 * read from it must match the exported class.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { ConfigManagerSingleDefinition } from './config-manager-single.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'ConfigManagerSingle',
      className: 'ConfigManagerSingleDefinition',
      definition: ConfigManagerSingleDefinition,
      component: new KindComponent(() =>
        import('./config-manager-single.component').then(
          (kinds) => kinds.ConfigManagerSingleComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'config-manager',
    }),
  ],
})
export class ConfigManagerSingleModule {}
