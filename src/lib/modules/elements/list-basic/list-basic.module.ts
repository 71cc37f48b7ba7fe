import { NgModule } from '@angular/core';
import { provideElement } from '#lib/config-management/registries/provide-element';
import { ListCommonModule } from '#lib/elements/list/list-common.module';
import { ListBasicComponent } from '#variant/elements/list-basic/list-basic.component';
import { ListBasic } from './list-basic.definition';

@NgModule({
  imports: [ListCommonModule],
  providers: [
    provideElement({
      name: 'ListBasic',
      className: 'ListBasic',
      definition: ListBasic,
      component: ListBasicComponent,
      elementType: 'block',
      elementCategory: 'list',
    }),
  ],
})
export class ListBasicModule {}
