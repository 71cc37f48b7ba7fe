import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { SynchroEmbeddedComponent } from '#variant/elements/synchro-embedded/synchro-embedded.component';
import { SynchroEmbedded } from './synchro-embedded.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'SynchroEmbedded',
      className: 'SynchroEmbedded',
      definition: SynchroEmbedded,
      component: SynchroEmbeddedComponent,
      elementType: 'block',
      elementCategory: 'synchro',
    }),
  ],
})
export class SynchroEmbeddedModule {}
