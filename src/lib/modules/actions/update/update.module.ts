/*
 * Registers the `Update` action under the kind 'Update' through Angular's providers.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { Update } from './update.action';

@NgModule({ providers: [provideAction('Update', Update)] })
export class UpdateModule {}
