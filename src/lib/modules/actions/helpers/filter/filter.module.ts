import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/actions/framework/provide-kind';
import { Filter } from './filter.definition';

@NgModule({ providers: [provideConfigHelper('Filter', Filter)] })
export class FilterModule {}
