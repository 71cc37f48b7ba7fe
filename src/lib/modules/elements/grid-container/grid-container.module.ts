import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { GridContainerComponent } from '#variant/elements/grid-container/grid-container.component';
import { GridContainer } from './grid-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'GridContainer',
      className: 'GridContainer',
      definition: GridContainer,
      component: GridContainerComponent,
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class GridContainerModule {}
