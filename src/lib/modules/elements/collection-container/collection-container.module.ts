/*
 * Registers the container as a block under the name that its definition returns as className. The
 * component sits behind a dynamic import inside a function, so loading this module does not by
 * itself load the code of the component.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { CollectionContainer } from './collection-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'CollectionContainer',
      className: 'CollectionContainer',
      definition: CollectionContainer,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/page-elements').then(
          (kinds) => kinds.CollectionContainerComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class CollectionContainerModule {}
