/*
 * Registers DeleteCryptedData under the key 'DeleteCryptedData' through the providers of an
 * Angular module.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { DeleteCryptedData } from './delete-crypted-data.action';

@NgModule({ providers: [provideAction('DeleteCryptedData', DeleteCryptedData)] })
export class DeleteCryptedDataModule {}
