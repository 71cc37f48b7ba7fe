import { catchError, defaultIfEmpty, map, of, take } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Tests a condition, so that later actions can depend on its result. */
@DefinitionExtends('Action')
export class CheckCondition extends Action {
  @InheritableProperty(null)
  type!: 'evalValue' | null;

  /** The expression to test. */
  @InheritableProperty('')
  evalValue!: string;

  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    if (this.type !== 'evalValue') {
      throw new Error(`CheckCondition cannot have the type "${this.type as unknown as string}"`);
    }
    return this.executeEvalValue(context).pipe(
      map((holds) => new ActionReport({ action: this, result: holds ? 'success' : 'error' })),
    );
  }

  override get className(): string {
    return 'CheckCondition';
  }

  private executeEvalValue(context: Context): Observable<boolean> {
    const value = this.getService('evalService').evaluate(this.evalValue, context);
    return (value ?? of(false)).pipe(
      take(1),
      map(Boolean),
      defaultIfEmpty(false),
      catchError((error: unknown) => {
        console.error('error during executeEvalValue', error);
        return of(false);
      }),
    );
  }
}
