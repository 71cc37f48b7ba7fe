/*
 * Registers the synchronisation bar as a block element, tying its name to its definition and its
 * component. The definition is imported at once, while the component sits behind a dynamic import
 * that runs when the function is called.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { SynchroEmbedded } from './synchro-embedded.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'SynchroEmbedded',
      className: 'SynchroEmbedded',
      definition: SynchroEmbedded,
      component: new KindComponent(() =>
        import('#variant/elements/synchro-embedded/synchro-embedded.component').then(
          (kinds) => kinds.SynchroEmbeddedComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'synchro',
    }),
  ],
})
export class SynchroEmbeddedModule {}
