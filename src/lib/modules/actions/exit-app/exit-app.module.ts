import { NgModule } from '@angular/core';
import { provideAction } from '#lib/actions/framework/provide-kind';
import { ExitApp } from './exit-app.action';

@NgModule({ providers: [provideAction('ExitApp', ExitApp)] })
export class ExitAppModule {}
