import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { Action } from '#lib/config-forms/definitions/action';
import { ActionReport } from '#lib/config-forms/definitions/action-report';
import { askUserPool } from '#lib/authentication/ask-user-pool';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** Lets a user of the project's user pool choose a new password with a code that is sent to him. */
@DefinitionExtends('Action')
export class CognitoForgottenPassword extends Action {
  /** The expression that gives the user name. */
  @InheritableProperty(null)
  username!: string | null;

  override execute(): Observable<ActionReport> {
    return askUserPool([this.username], (signIn, [userName], callback) =>
      signIn.forgotPassword(userName, callback),
    ).pipe(
      map((isDone) => new ActionReport({ action: this, result: isDone ? 'success' : 'error' })),
    );
  }

  override get className(): string {
    return 'CognitoForgottenPassword';
  }
}
