import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/actions/framework/action';
import type { ActionReport } from '#lib/actions/framework/action-report';
import type { ActionsReport } from '#lib/actions/framework/actions-report';
import type { Context } from '#lib/dynamic/services/context';
import type { EvalService } from '#lib/dynamic/services/eval.service';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Evaluates an expression for what it does. */
@DefinitionExtends('Action')
export class ExecuteExpression extends Action {
  @InheritableProperty(null)
  expression!: string | null;

  /** Emits a report for each value of the expression, whatever it is. */
  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    return this.getService<EvalService>('evalService')
      .getValue(this.expression ?? '', context)
      .pipe(map(() => this.getSuccessReport()));
  }

  override get className(): string {
    return 'ExecuteExpression';
  }
}
