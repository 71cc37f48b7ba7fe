import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { TakeVideo } from './take-video.action';

@NgModule({ providers: [provideAction('TakeVideo', TakeVideo)] })
export class TakeVideoModule {}
