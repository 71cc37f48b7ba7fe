/*
 * Provides the StorageField class as a config helper under the name 'StorageField'.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { StorageField } from './storage-field.definition';

@NgModule({ providers: [provideConfigHelper('StorageField', StorageField)] })
export class StorageFieldModule {}
