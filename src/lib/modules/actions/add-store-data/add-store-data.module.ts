import { NgModule } from '@angular/core';
import { provideAction } from '#lib/actions/framework/provide-kind';
import { AddStoreData } from './add-store-data.action';

@NgModule({ providers: [provideAction('AddStoreData', AddStoreData)] })
export class AddStoreDataModule {}
