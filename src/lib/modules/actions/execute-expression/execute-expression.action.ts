import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { readStoreOnce } from '#lib/actions/framework/read-store-once';
import { Action } from '#lib/config-forms/definitions/action';
import type { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Evaluates an expression for what it does. */
@DefinitionExtends('Action')
export class ExecuteExpression extends Action {
  @InheritableProperty(null)
  expression!: string | null;

  /** Emits a report for each value of the expression, whatever it is. */
  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const values = readStoreOnce(context, (scope) =>
      this.getService('evalService').getValue(this.expression ?? '', scope),
    );
    return values.pipe(map(() => this.getSuccessReport()));
  }

  override get className(): string {
    return 'ExecuteExpression';
  }
}
