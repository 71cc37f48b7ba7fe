/*
 * Importing this module provides the `Filter` class as a configuration helper.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { Filter } from './filter.definition';

@NgModule({ providers: [provideConfigHelper('Filter', Filter)] })
export class FilterModule {}
