/*
 * Importing this module provides the `GenerateDynamicData` class as an action of that name.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { GenerateDynamicData } from './generate-dynamic-data.action';

@NgModule({ providers: [provideAction('GenerateDynamicData', GenerateDynamicData)] })
export class GenerateDynamicDataModule {}
