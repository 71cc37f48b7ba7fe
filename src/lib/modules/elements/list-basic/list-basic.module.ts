/*
 * Registers the basic list as a block in the list category, under the name that its definition
 * gives as className. The component sits behind a dynamic import, so its code is asked for when
 * the loader runs.
 */
import { NgModule } from '@angular/core';
import { KindComponent } from '#lib/config-management/model/registries/kind-component';
import { provideElement } from '#lib/config-management/model/registries/provide-element';
import { ListCommonModule } from '#lib/elements/list/list-common.module';
import { ListBasic } from './list-basic.definition';

@NgModule({
  imports: [ListCommonModule],
  providers: [
    provideElement({
      name: 'ListBasic',
      className: 'ListBasic',
      definition: ListBasic,
      component: new KindComponent(() =>
        import('#lib/elements/on-demand/page-elements').then((kinds) => kinds.ListBasicComponent),
      ),
      elementType: 'block',
      elementCategory: 'list',
    }),
  ],
})
export class ListBasicModule {}
