import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/registries/provide-kind';
import { StorageField } from './storage-field.definition';

@NgModule({ providers: [provideConfigHelper('StorageField', StorageField)] })
export class StorageFieldModule {}
