import { NgModule } from '@angular/core';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { ShowMediaModalComponent } from './show-media-modal.component';

NsDependencies.showMediaModalComponent = ShowMediaModalComponent;

/** Brings the viewer to those who open it without knowing it. */
@NgModule()
export class MediaViewerModule {}
