/*
 * Importing this module provides the `ActionList` class as a configuration helper.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { ActionList } from './action-list.definition';

@NgModule({ providers: [provideConfigHelper('ActionList', ActionList)] })
export class ActionListModule {}
