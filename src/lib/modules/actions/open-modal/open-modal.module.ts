/*
 * Sets the page component as the module loads, before a modal can open, and registers the action
 * together with the viewer that `showMedia` uses.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { MEDIA_VIEWER } from '#variant/shared/dialogs/media-viewer/media-viewer';
import { ModalPageComponent } from './modal-page.component';
import { OpenModal } from './open-modal.action';

OpenModal.pageComponent = ModalPageComponent;

@NgModule({ providers: [provideAction('OpenModal', OpenModal, MEDIA_VIEWER)] })
export class OpenModalModule {}
