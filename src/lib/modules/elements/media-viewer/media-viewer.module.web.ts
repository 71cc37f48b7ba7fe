import { NgModule } from '@angular/core';
import { NsDependencies } from '#variant/shared/ns-dependencies';
import { DialogShowMediaComponent } from './dialog-show-media.component';

NsDependencies.dialogShowMediaComponent = DialogShowMediaComponent;

/** Brings the viewer to those who open it without knowing it. */
@NgModule()
export class MediaViewerModule {}
