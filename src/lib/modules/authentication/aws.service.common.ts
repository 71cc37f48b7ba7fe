import type { CognitoUserSession } from 'amazon-cognito-identity-js';
import { defer, timeout } from 'rxjs';
import type { Observable } from 'rxjs';
import { readInstallation } from '#lib/shared/environment/installation';
import { CognitoIdentity } from '#lib/config-management/model/global-pieces/cognito-identity';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredCognitoIdentity } from '#lib/documents/config-document';
import { TIMERS } from '#lib/shared/timers';
import { CallTokens } from './call-tokens';
import { CurrentUser } from './current-user';
import type { ChosenPassword, NewPassword, PasswordQuestions } from './password-questions';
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

  /**
   * Calls back with the session, and with the new password if the user had to choose one. He is the current
   * user from then on, unless there is one and nobody waits for the answer any more.
   */
  authenticateUserPool(
    userName: string,
    password: string,
    callback: (
      failure: Error | null,
      session: CognitoUserSession | null,
      newPassword?: string,
    ) => void,
    isAwaited = () => true,
  ): void {
    this.call(
      async (pool, tokens) => ({ tokens, ...(await pool.signIn(userName, password, this)) }),
      (failure, signedIn) => {
        // The caller hears of it in the same turn, before anybody sends something.
        if (signedIn && (isAwaited() || !this.getKeptUsername())) {
          signedIn.tokens.letUserIn();
        }
        callback(failure, signedIn?.session ?? null, signedIn?.newPassword);
      },
    );
  }

  /** Lets somebody in who signed in before, and answers the identity token that he had last. */
  resumeUser(userName: string): string | null {
    this.currentUser.letIn(userName);
    const { clientId } = this.identifiers;
    return this.tokens.getItem(`CognitoIdentityServiceProvider.${clientId}.${userName}.idToken`);
  }

  /** Has a code sent to the user, who then chooses a new password with it. */
  forgotPassword(userName: string, callback: SignInCallback<ChosenPassword>): void {
    this.call((pool) => pool.forgotPassword(userName, this), callback);
  }

  resetPassword(
    oldPassword: string,
    newPassword: string,
    callback: SignInCallback<ChosenPassword>,
  ): void {
    this.call((pool) => pool.changePassword(oldPassword, newPassword), callback);
  }

  /** The name of the current user, known even while his tokens have expired and can't be renewed. */
  getKeptUsername(): string | null {
    return this.currentUser.name;
  }

  /** The project whose users these are, if any. */
  protected get projectCode(): string | null {
    return StaticConfig.configCode;
  }

  private get currentUser(): CurrentUser {
    return new CurrentUser(this.tokens, this.identifiers.clientId, this.projectCode);
  }

  private async loadSession(): Promise<CognitoUserSession> {
    try {
      const { pool } = await this.openPool();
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
    work: (pool: UserPool, tokens: CallTokens) => Promise<Result>,
    callback: SignInCallback<Result>,
  ): void {
    this.openPool()
      .then(({ pool, tokens }) => work(pool, tokens))
      .then(
        (result) => callback(null, result),
        (failure: Error) => callback(failure, null),
      );
  }

  /** The pool and its user as they are now: who asks next may choose others. */
  private async openPool(): Promise<{ pool: UserPool; tokens: CallTokens }> {
    const { identifiers } = this;
    const tokens = new CallTokens(this.tokens, this.currentUser);
    const { UserPool } = await import('./user-pool');
    const pool = new UserPool(identifiers, tokens, readInstallation().identityEndpoint);
    return { pool, tokens };
  }
}
