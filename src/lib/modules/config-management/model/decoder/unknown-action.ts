import { throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import type { DecodedObject } from '#lib/shared/decorators/property-manager';

/** Stands in place of a list of actions that this application does not know completely: a part would do harm. */
export class UnknownAction extends Action {
  private readonly kind: string;

  constructor({ kind }: DecodedObject) {
    super();
    this.kind = kind as string;
  }

  override execute(): Observable<never> {
    const message = `None of the actions runs, since this application does not know "${this.kind}"`;
    return throwError(() => new Error(message));
  }
}
