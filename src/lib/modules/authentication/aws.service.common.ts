import type { CognitoUserSession } from 'amazon-cognito-identity-js';
import { defer, timeout } from 'rxjs';
import type { Observable } from 'rxjs';
import { readInstallation } from '#lib/shared/environment/installation';
import { CognitoIdentity } from '#lib/config-management/model/global-pieces/cognito-identity';
import type { StoredCognitoIdentity } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import type { NewPassword, PasswordQuestions } from './password-questions';
import { TokenStorage } from './token-storage';
import type { UserPool } from './user-pool';

/** Called once, with an error or with a result. */
export type SignInCallback<Result = unknown> = (
  failure: Error | null,
  result: Result | null,
) => void;

/**
 * Signs users in to a cloud user pool. The provider's library is loaded when somebody signs in, or
 * when the session of somebody who did is asked for.
 */
export abstract class AwsCommonService implements PasswordQuestions {
  protected readonly tokens: TokenStorage = new TokenStorage('user');
  protected identifiers: StoredCognitoIdentity = new CognitoIdentity();

  abstract newPasswordDialog(): Promise<string | undefined>;
  abstract forgotPasswordDialog(): Promise<NewPassword | undefined>;

  /** Chooses the user pool of all later calls. */
  setResourceIdentifies(identifiers: StoredCognitoIdentity): void {
    this.identifiers = identifiers;
  }

  /** Emits the session of the current user. Fails when there is none, or when it can't be renewed. */
  loadUserSession(): Observable<CognitoUserSession> {
    return defer(async () => {
      if (!this.getKeptUsername()) {
        throw new Error('no user');
      }
      return this.loadSession();
    }).pipe(timeout(TIMERS.signIn));
  }

  authenticateUserPool(
    userName: string,
    password: string,
    callback: SignInCallback<CognitoUserSession>,
  ): void {
    this.call((pool) => pool.signIn(userName, password, this), callback);
  }

  /** Has a code sent to the user, who then chooses a new password with it. */
  forgotPassword(userName: string, callback: SignInCallback): void {
    this.call((pool) => pool.forgotPassword(userName, this), callback);
  }

  resetPassword(oldPassword: string, newPassword: string, callback: SignInCallback): void {
    this.call((pool) => pool.changePassword(oldPassword, newPassword), callback);
  }

  /** The name of the current user, known even while his tokens have expired and can't be renewed. */
  getKeptUsername(): string | null {
    const { clientId } = this.identifiers;
    return this.tokens.getItem(`CognitoIdentityServiceProvider.${clientId}.LastAuthUser`);
  }

  private async loadSession(): Promise<CognitoUserSession> {
    try {
      const pool = await this.openPool();
      const session = await pool.currentSession();
      console.log('session valid');
      return session;
    } catch (failure) {
      const text = `error during getting user${failure}`;
      console.error(text);
      throw new Error(text, { cause: failure });
    }
  }

  private call<Result>(
    work: (pool: UserPool) => Promise<Result>,
    callback: SignInCallback<Result>,
  ): void {
    this.openPool()
      .then(work)
      .then(
        (result) => callback(null, result),
        (failure: Error) => callback(failure, null),
      );
  }

  /** The pool as it is chosen now: who asks next may choose another one. */
  private async openPool(): Promise<UserPool> {
    const { identifiers } = this;
    const { UserPool } = await import('./user-pool');
    return new UserPool(identifiers, this.tokens, readInstallation().identityEndpoint);
  }
}
