/*
 * Registers CheckCondition as an action together with USER_CHECK, from which it fetches the user
 * check when it runs.
 */
import { NgModule } from '@angular/core';
import { USER_CHECK } from '#lib/authentication/user-check-on-demand';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { CheckCondition } from './check-condition.action';

@NgModule({ providers: [provideAction('CheckCondition', CheckCondition, USER_CHECK)] })
export class CheckConditionModule {}
