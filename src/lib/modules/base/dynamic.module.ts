import { NgModule } from '@angular/core';
import { PageBasicModule } from '#lib/dynamic/pages/page-basic/page-basic.module';
import { PageScrollViewModule } from '#lib/dynamic/pages/page-scroll-view/page-scroll-view.module';
import { ElementModule } from './element.module';

/** What a configured page is made of: the page kinds, and the kinds of elements that stand on them. */
@NgModule({ imports: [ElementModule, PageBasicModule, PageScrollViewModule] })
export class DynamicModule {}
