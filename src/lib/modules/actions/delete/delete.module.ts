/*
 * Registers Delete under the key 'Delete' through the providers of an Angular module.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { Delete } from './delete.action';

@NgModule({ providers: [provideAction('Delete', Delete)] })
export class DeleteModule {}
