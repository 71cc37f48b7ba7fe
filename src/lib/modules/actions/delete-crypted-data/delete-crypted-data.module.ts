import { NgModule } from '@angular/core';
import { provideAction } from '#lib/actions/framework/provide-kind';
import { DeleteCryptedData } from './delete-crypted-data.action';

@NgModule({ providers: [provideAction('DeleteCryptedData', DeleteCryptedData)] })
export class DeleteCryptedDataModule {}
