import { NgModule } from '@angular/core';
import { provideAction } from '#lib/actions/framework/provide-kind';
import { ModalPageComponent } from './modal-page.component';
import { OpenModal } from './open-modal.action';

OpenModal.pageComponent = ModalPageComponent;

@NgModule({ providers: [provideAction('OpenModal', OpenModal)] })
export class OpenModalModule {}
