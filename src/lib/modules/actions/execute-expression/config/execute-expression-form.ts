import type { ExecuteExpression } from '#lib/actions/execute-expression/execute-expression.action';
import { code, formOf } from '#lib/config-forms/designer/form/form-definition';

export const executeExpressionForm = formOf<ExecuteExpression>({
  heading: 'ExecuteExpression',
  below: [code('expression', 'expression')],
});
