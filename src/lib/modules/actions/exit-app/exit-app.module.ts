import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { ExitApp } from './exit-app.action';

@NgModule({ providers: [provideAction('ExitApp', ExitApp)] })
export class ExitAppModule {}
