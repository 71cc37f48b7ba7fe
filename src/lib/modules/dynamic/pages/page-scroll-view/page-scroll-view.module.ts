/*
 * Adds the scrolling page to the multi provider ALL_PAGES: the entry links the name
 * 'PageScrollView' to the definition class and to the component of the current variant.
 */
import { NgModule } from '@angular/core';
import { ALL_PAGES } from '#lib/config-management/model/registries/registries';
import { PageScrollViewComponent } from '#variant/dynamic/pages/page-scroll-view/page-scroll-view.component';
import { PageScrollView } from './page-scroll-view.definition';

@NgModule({
  providers: [
    {
      provide: ALL_PAGES,
      multi: true,
      useValue: {
        name: 'PageScrollView',
        className: 'PageScrollView',
        definition: PageScrollView,
        component: PageScrollViewComponent,
      },
    },
  ],
})
export class PageScrollViewModule {}
