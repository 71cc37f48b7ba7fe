import { NgModule } from '@angular/core';
import { ElementModule } from '#lib/elements/framework/element.module';
import { PageBasicModule } from './pages/page-basic/page-basic.module';
import { PageScrollViewModule } from './pages/page-scroll-view/page-scroll-view.module';

/** What a configured page is made of: the page kinds, and the kinds of elements that stand on them. */
@NgModule({ imports: [ElementModule, PageBasicModule, PageScrollViewModule] })
export class DynamicModule {}
