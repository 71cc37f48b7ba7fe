import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { GroupContainerComponent } from '#variant/elements/group-container/group-container.component';
import { GroupContainer } from './group-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'GroupContainer',
      className: 'GroupContainer',
      definition: GroupContainer,
      component: GroupContainerComponent,
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class GroupContainerModule {}
