/*
 * Wraps the callbacks of the client library in promises. Signing in and resetting a password may
 * stop halfway to put a question through PasswordQuestions, and settle only after its answer.
 * Changing a password and reading the session work on the current user, whom the library finds in
 * the storage that all calls share.
 */
import { AuthenticationDetails, CognitoUser, CognitoUserPool } from 'amazon-cognito-identity-js';
import type { CognitoUserSession, ICognitoStorage } from 'amazon-cognito-identity-js';
import type { StoredCognitoIdentity } from '#lib/documents/config-document';
import type { ChosenPassword, PasswordQuestions } from './password-questions';

export interface SignedIn {
  session: CognitoUserSession;
  /** The password that he has chosen, when the pool wanted another one. */
  newPassword?: string;
}

/** The provider's client library with the calls that the application needs. It comes with the first one. */
export class UserPool {
  private readonly pool: CognitoUserPool;

  constructor(
    { userPoolId: UserPoolId, clientId: ClientId }: StoredCognitoIdentity,
    private readonly storage: ICognitoStorage,
    endpoint: string | undefined,
  ) {
    // The same storage goes to the pool here and to each user in userOf. Otherwise the library
    // would use its default for one of them, and getCurrentUser would not find who signed in.
    this.pool = new CognitoUserPool({ UserPoolId, ClientId, Storage: storage, endpoint });
  }

  signIn(userName: string, password: string, questions: PasswordQuestions): Promise<SignedIn> {
    const user = this.userOf(userName);
    const details = new AuthenticationDetails({ Username: userName, Password: password });
    return new Promise((resolve, reject) => {
      // Called without a password for the first attempt, and with the chosen one after the
      // challenge, so that newPassword in the result is set only when it was replaced.
      const callbacksFor = (newPassword?: string) => ({
        onSuccess: (session: CognitoUserSession) => resolve({ session, newPassword }),
        onFailure: reject,
      });
      const replacePassword = async () => {
        const newPassword = await questions.newPasswordDialog();
        if (!newPassword) {
          throw new Error('new password required');
        }
        // Must be the same user object that began the sign-in, since it holds the session of the
        // challenge.
        user.completeNewPasswordChallenge(newPassword, {}, callbacksFor(newPassword));
      };
      user.authenticateUser(details, {
        ...callbacksFor(),
        // The library ignores a returned promise, so a dialog that fails or gives no password has
        // to reject the outer one here.
        newPasswordRequired: () => void replacePassword().catch(reject),
      });
    });
  }

  /**
   * Resolves with the name and the new password but signs nobody in; that is left to the caller.
   */
  forgotPassword(userName: string, questions: PasswordQuestions): Promise<ChosenPassword> {
    const user = this.userOf(userName);
    return new Promise((resolve, reject) => {
      const confirm = async () => {
        const answer = await questions.forgotPasswordDialog();
        // The dialog can close with an empty code, which ends the reset here before the pool is
        // asked.
        if (!answer?.verificationCode || !answer.newPassword) {
          throw new Error('new password and verification code required');
        }
        const { verificationCode, newPassword: password } = answer;
        user.confirmPassword(verificationCode, password, {
          onSuccess: () => resolve({ userName, password }),
          onFailure: reject,
        });
      };
      user.forgotPassword({
        // With inputVerificationCode given, the library calls that instead once the code is sent,
        // so nothing is resolved here.
        onSuccess: () => {},
        onFailure: reject,
        inputVerificationCode: () => void confirm().catch(reject),
      });
    });
  }

  async changePassword(oldPassword: string, newPassword: string): Promise<ChosenPassword> {
    const user = this.requireCurrentUser();
    // A user taken from storage has no session loaded yet, and the library refuses to change a
    // password without a valid one.
    await this.sessionOf(user).catch((failure) => {
      console.error('error during getting user', failure);
      throw failure;
    });
    return new Promise((resolve, reject) =>
      user.changePassword(oldPassword, newPassword, (error) =>
        error ? reject(error) : resolve({ userName: user.getUsername(), password: newPassword }),
      ),
    );
  }

  /** Renews the tokens of the current user when they have expired. */
  async currentSession(): Promise<CognitoUserSession> {
    // Being async, this turns the 'no user' error into a rejection.
    return this.sessionOf(this.requireCurrentUser());
  }

  private userOf(userName: string): CognitoUser {
    return new CognitoUser({ Username: userName, Pool: this.pool, Storage: this.storage });
  }

  private requireCurrentUser(): CognitoUser {
    const user = this.pool.getCurrentUser();
    if (!user) {
      throw new Error('no user');
    }
    return user;
  }

  /**
   * The session decides: without one the promise rejects with whatever error came along.
   */
  private sessionOf(user: CognitoUser): Promise<CognitoUserSession> {
    return new Promise((resolve, reject) =>
      user.getSession((error: Error | null, session: CognitoUserSession | null) =>
        session ? resolve(session) : reject(error),
      ),
    );
  }
}
