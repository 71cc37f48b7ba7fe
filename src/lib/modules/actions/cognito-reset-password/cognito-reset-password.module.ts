/*
 * Registers CognitoResetPassword under the key of the same name, through an Angular module's
 * providers.
 */
import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { CognitoResetPassword } from './cognito-reset-password.action';

@NgModule({ providers: [provideAction('CognitoResetPassword', CognitoResetPassword)] })
export class CognitoResetPasswordModule {}
