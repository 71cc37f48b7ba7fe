/*
 * Registers the class `AddStoreData` as the action of that name through Angular's providers.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { AddStoreData } from './add-store-data.action';

@NgModule({ providers: [provideAction('AddStoreData', AddStoreData)] })
export class AddStoreDataModule {}
