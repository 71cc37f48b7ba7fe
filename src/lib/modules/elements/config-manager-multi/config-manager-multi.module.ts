/*
 * Registers the ConfigManagerMulti block: its name, its definition class and a loader for its
 * component. The dynamic import runs when the loader is called, and reads
 * ConfigManagerMultiComponent from the module it gets, so the phone and web files must both export
 * that name.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { KnownProjectModule } from '#lib/elements/known-project/known-project.module';
import { ConfigManagerMultiDefinition } from './config-manager-multi.definition';

@NgModule({
  imports: [KnownProjectModule],
  providers: [
    provideElement({
      name: 'ConfigManagerMulti',
      className: 'ConfigManagerMultiDefinition',
      definition: ConfigManagerMultiDefinition,
      component: new KindComponent(() =>
        import('#variant/elements/config-manager-multi/config-manager-multi.component').then(
          (kinds) => kinds.ConfigManagerMultiComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'config-manager',
    }),
  ],
})
export class ConfigManagerMultiModule {}
