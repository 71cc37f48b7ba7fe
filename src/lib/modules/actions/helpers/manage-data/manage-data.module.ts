/*
 * Provides the ManageData class as a config helper under the name 'ManageData'.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { ManageData } from './manage-data.definition';

@NgModule({ providers: [provideConfigHelper('ManageData', ManageData)] })
export class ManageDataModule {}
