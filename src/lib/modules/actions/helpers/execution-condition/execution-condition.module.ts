import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/actions/framework/provide-kind';
import { ExecutionCondition } from './execution-condition.definition';

@NgModule({ providers: [provideConfigHelper('ExecutionCondition', ExecutionCondition)] })
export class ExecutionConditionModule {}
