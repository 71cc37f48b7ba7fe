import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { OverlayContainerComponent } from '#variant/elements/overlay-container/overlay-container.component';
import { OverlayContainer } from './overlay-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'OverlayContainer',
      className: 'OverlayContainer',
      definition: OverlayContainer,
      component: OverlayContainerComponent,
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class OverlayContainerModule {}
