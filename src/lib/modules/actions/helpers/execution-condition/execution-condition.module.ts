/*
 * Importing this module provides the `ExecutionCondition` class as a configuration helper of that
 * name.
 */
import { NgModule } from '@angular/core';
import { provideConfigHelper } from '#lib/config-management/model/registries/provide-kind';
import { ExecutionCondition } from './execution-condition.definition';

@NgModule({ providers: [provideConfigHelper('ExecutionCondition', ExecutionCondition)] })
export class ExecutionConditionModule {}
