import type { HttpHeaders } from '@angular/common/http';
import type { CognitoUserSession } from 'amazon-cognito-identity-js';
import type { Observable } from 'rxjs';

/** Called once, with an error or with a result. */
type Callback<Result> = (failure: Error | null, result: Result | null) => void;

/** Signs designers in to their own user pool. Whoever starts the designer provides it. */
export abstract class DesignerSignIn {
  /** Emits the session that the browser keeps. Fails when there is none, or when it can't be renewed. */
  abstract loadUserSession(): Observable<CognitoUserSession>;
  abstract authenticateUserPool(
    userName: string,
    password: string,
    callback: Callback<CognitoUserSession>,
  ): void;
  abstract forgotPassword(userName: string, callback: Callback<unknown>): void;
  abstract resetPassword(
    oldPassword: string,
    newPassword: string,
    callback: Callback<unknown>,
  ): void;
  /** Ends the kept session. */
  abstract signOut(): void;
  abstract getInfoApiUserPools(idToken: string): Observable<Record<string, unknown> | undefined>;
  abstract postInfoApiUserPools(idToken: string): Observable<unknown>;
  abstract getAccessHeaders(idToken: string): HttpHeaders;
}
