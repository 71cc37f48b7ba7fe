/*
 * Registers CognitoForgottenPassword under the key of the same name, through the providers of an
 * Angular module.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { CognitoForgottenPassword } from './cognito-forgotten-password.action';

@NgModule({ providers: [provideAction('CognitoForgottenPassword', CognitoForgottenPassword)] })
export class CognitoForgottenPasswordModule {}
