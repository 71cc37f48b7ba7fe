import { NgModule } from '@angular/core';
import { provideAction } from '#lib/actions/framework/provide-kind';
import { CheckCondition } from './check-condition.action';

@NgModule({ providers: [provideAction('CheckCondition', CheckCondition)] })
export class CheckConditionModule {}
