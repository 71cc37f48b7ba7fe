import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { TakePicture } from './take-picture.action';

@NgModule({ providers: [provideAction('TakePicture', TakePicture)] })
export class TakePictureModule {}
