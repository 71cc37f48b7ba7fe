import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { CloseModal } from './close-modal.action';

@NgModule({ providers: [provideAction('CloseModal', CloseModal)] })
export class CloseModalModule {}
