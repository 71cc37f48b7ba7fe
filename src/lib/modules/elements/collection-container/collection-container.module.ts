import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { CollectionContainerComponent } from '#variant/elements/collection-container/collection-container.component';
import { CollectionContainer } from './collection-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'CollectionContainer',
      className: 'CollectionContainer',
      definition: CollectionContainer,
      component: CollectionContainerComponent,
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class CollectionContainerModule {}
