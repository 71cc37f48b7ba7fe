import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { AddStoreData } from './add-store-data.action';

@NgModule({ providers: [provideAction('AddStoreData', AddStoreData)] })
export class AddStoreDataModule {}
