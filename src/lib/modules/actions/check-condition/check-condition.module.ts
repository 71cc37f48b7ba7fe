import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/registries/provide-kind';
import { CheckCondition } from './check-condition.action';

@NgModule({ providers: [provideAction('CheckCondition', CheckCondition)] })
export class CheckConditionModule {}
