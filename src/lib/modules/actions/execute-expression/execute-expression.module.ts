import { NgModule } from '@angular/core';
import { provideAction } from '#lib/config-management/model/registries/provide-kind';
import { ExecuteExpression } from './execute-expression.action';

@NgModule({ providers: [provideAction('ExecuteExpression', ExecuteExpression)] })
export class ExecuteExpressionModule {}
