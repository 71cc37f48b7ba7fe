/*
 * Registers the grid container as a block of the container category, tying its name to its
 * definition and component. The component sits behind a dynamic import, so registering the kind
 * does not load the page elements yet.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { GridContainer } from './grid-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'GridContainer',
      className: 'GridContainer',
      definition: GridContainer,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/page-elements').then(
          (kinds) => kinds.GridContainerComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class GridContainerModule {}
