/*
 * Provides the SyncTable class as a config helper under the name 'SyncTable'.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { SyncTable } from './sync-table.definition';

@NgModule({ providers: [provideConfigHelper('SyncTable', SyncTable)] })
export class SyncTableModule {}
