import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { MediaViewerModule } from '#variant/elements/media-viewer/media-viewer.module';
import { ModalPageComponent } from './modal-page.component';
import { OpenModal } from './open-modal.action';

OpenModal.pageComponent = ModalPageComponent;

@NgModule({ imports: [MediaViewerModule], providers: [provideAction('OpenModal', OpenModal)] })
export class OpenModalModule {}
