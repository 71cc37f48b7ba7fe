import { forkJoin, map, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import type { ActionsReport } from '#lib/config-forms/definitions/actions-report';
import type { Context } from '#lib/config-forms/definitions/context';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';
import { currentValue } from '#lib/shared/utils/current-value';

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
    const texts = this.evaluate(this.evalText, context);
    const pictures = this.evaluate(this.evalImage, context);
    if (!texts || !pictures) {
      return of(new ActionReport({ action: this, result: 'error' }));
    }
    const picture = pictures.pipe(
      currentValue(),
      switchMap((path) => (path ? service.loadPicture(path) : of(path))),
    );
    return forkJoin({ text: texts.pipe(currentValue()), picture }).pipe(
      map((last) => {
        service.shareImageAndText(this.shareSubject, last.picture, last.text);
        return this.getSuccessReport();
      }),
    );
  }

  override get className(): string {
    return 'ShareContent';
  }

  /** Null when the expression fails, which is in the log then. */
  private evaluate(
    expression: string | null,
    context: Context,
  ): Observable<string | undefined> | null {
    return expression
      ? this.getService('evalService').evaluate<string>(expression, context)
      : of(undefined);
  }
}
