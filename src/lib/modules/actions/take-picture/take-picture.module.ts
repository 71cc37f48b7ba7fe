/*
 * Registers the TakePicture action under its name, together with the on-demand capture set-up for
 * pictures.
 */
import { NgModule } from '@angular/core';
import { captureOnDemand } from '#lib/actions/capture/capture-on-demand';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { TakePicture } from './take-picture.action';

@NgModule({ providers: [provideAction('TakePicture', TakePicture, captureOnDemand('picture'))] })
export class TakePictureModule {}
