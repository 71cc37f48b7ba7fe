/*
 * Registers the group container in the same way as other containers: a name, a definition and a
 * component for a block. The import runs only when the loader function is called, which keeps the
 * component out of the initial load.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { GroupContainer } from './group-container.definition';

@NgModule({
  providers: [
    provideElement({
      name: 'GroupContainer',
      className: 'GroupContainer',
      definition: GroupContainer,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/page-elements').then(
          (kinds) => kinds.GroupContainerComponent,
        ),
      ),
      elementType: 'block',
      elementCategory: 'container',
    }),
  ],
})
export class GroupContainerModule {}
