/*
 * Provides the Sort class as a config helper under the name 'Sort'.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { Sort } from './sort.definition';

@NgModule({ providers: [provideConfigHelper('Sort', Sort)] })
export class SortModule {}
