/*
 * Registers the TakeVideo action under its name, together with the on-demand capture set-up for
 * videos.
 */
import { NgModule } from '@angular/core';
import { captureOnDemand } from '#lib/actions/capture/capture-on-demand';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { TakeVideo } from './take-video.action';

@NgModule({ providers: [provideAction('TakeVideo', TakeVideo, captureOnDemand('video'))] })
export class TakeVideoModule {}
