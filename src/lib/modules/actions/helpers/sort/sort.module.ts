import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/actions/framework/provide-kind';
import { Sort } from './sort.definition';

@NgModule({ providers: [provideConfigHelper('Sort', Sort)] })
export class SortModule {}
