import { catchError, defer, forkJoin, map, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { currentValue } from '#lib/shared/utils/current-value';

class FailedExpression extends Error {}

/** Hands a text, a picture or both to another application. */
@DefinitionExtends('Action')
export class ShareContent extends Action {
  /** What the user is asked. The other application does not get it. */
  @InheritableProperty()
  shareSubject!: string | null;

  @InheritableProperty()
  evalText!: string | null;

  /** An expression that gives the picture: on a phone, where its file lies. */
  @InheritableProperty()
  evalImage!: string | null;

  /** Does not wait for the user's choice. When an expression fails, nothing is shared. */
  override execute(_actionsReport: ActionsReport, context: Context): Observable<ActionReport> {
    const service = this.getService('shareContentService');
    const text = this.evaluate(this.evalText, context);
    const picture = this.evaluate(this.evalImage, context).pipe(
      switchMap((path) => (path ? service.loadPicture(path) : of(path))),
    );
    return forkJoin({ text, picture }).pipe(
      map((last) => {
        service.shareImageAndText(this.shareSubject, last.picture, last.text);
        return this.getSuccessReport();
      }),
      catchError((error: unknown) => {
        if (error instanceof FailedExpression) {
          const { message } = error;
          return of(new ActionReport({ action: this, result: 'error', errorMessages: message }));
        }
        throw error;
      }),
    );
  }

  override get className(): string {
    return 'ShareContent';
  }

  private evaluate(expression: string | null, context: Context): Observable<string | undefined> {
    return defer(() => {
      if (!expression) {
        return of(undefined);
      }
      const values = this.getService('evalService').evaluate<string>(expression, context);
      if (!values) {
        throw new FailedExpression(`"${expression}" cannot be evaluated`);
      }
      return values.pipe(currentValue());
    });
  }
}
