import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { askUserPool } from '#lib/authentication/ask-user-pool';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Changes the password of the user who is signed in to the project's user pool. */
@DefinitionExtends('Action')
export class CognitoResetPassword extends Action {
  /** The expressions that give both passwords. */
  @InheritableProperty(null)
  oldPassword!: string | null;

  @InheritableProperty(null)
  newPassword!: string | null;

  override execute(): Observable<ActionReport> {
    return askUserPool(
      [this.oldPassword, this.newPassword],
      (signIn, [oldPassword, newPassword], callback) =>
        signIn.resetPassword(oldPassword, newPassword, callback),
    ).pipe(
      map((isDone) => new ActionReport({ action: this, result: isDone ? 'success' : 'error' })),
    );
  }

  override get className(): string {
    return 'CognitoResetPassword';
  }
}
