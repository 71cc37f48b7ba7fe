/*
 * Registers CloseModal under the key 'CloseModal' through the providers of an Angular module.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { CloseModal } from './close-modal.action';

@NgModule({ providers: [provideAction('CloseModal', CloseModal)] })
export class CloseModalModule {}
