/*
 * Adds one entry to the multi provider ALL_PAGES, beside those of other modules, which ties the
 * name 'PageBasic' to its definition class and its component.
 */
import { NgModule } from '@angular/core';
import { ALL_PAGES } from '#lib/config-management/model/registries/registries';
import { PageBasicComponent } from '#variant/dynamic/pages/page-basic/page-basic.component';
import { PageBasic } from './page-basic.definition';

@NgModule({
  providers: [
    {
      provide: ALL_PAGES,
      multi: true,
      useValue: {
        name: 'PageBasic',
        className: 'PageBasic',
        definition: PageBasic,
        component: PageBasicComponent,
      },
    },
  ],
})
export class PageBasicModule {}
