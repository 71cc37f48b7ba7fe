/*
 * Registers the overlay container as a block in the container category. Its component comes from
 * the shared file of page elements, which is imported when the function given to KindComponent is
 * called, not when this module loads.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { OverlayContainer } from './overlay-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'OverlayContainer',
      className: 'OverlayContainer',
      definition: OverlayContainer,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/page-elements').then(
          (kinds) => kinds.OverlayContainerComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class OverlayContainerModule {}
