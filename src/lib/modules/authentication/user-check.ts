import {
  NEVER,
  Observable,
  catchError,
  defer,
  map,
  merge,
  of,
  switchMap,
  take,
  tap,
  throwError,
  timer,
} from 'rxjs';
import type { CognitoUserSession } from 'amazon-cognito-identity-js';
import type { Credentials } from '#lib/actions/framework/http/headers.service';
import type { CredentialSources } from '#lib/actions/framework/http/query.service.common';
import { Newcomer } from '#lib/config-management/model/state/newcomer';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Context, LoginData } from '#lib/config-forms/definitions/context';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { TIMERS } from '#lib/shared/timers';
import { platform } from '#platform';
import type { SignedInUser } from './authentication.service';
import type { AwsService } from './aws.service';
import { CognitoAuthError } from './cognito-auth-error';
import { NoCredentialsError } from './no-credentials-error';

/** The result, and which way it was found. */
export interface UserCheckResult {
  result: 'success' | 'error';
  resultComplement: string;
}

/** The server stayed silent. */
class SilenceError extends Error {}

/** Checks a user with the project's servers, or without them against those who signed in here before. */
export class UserCheck {
  private readonly authentication = StaticServiceAccessor.getService('authenticationService');
  private readonly sources: CredentialSources;
  /** Whether the project's user pool decides. */
  private isOfPool = false;

  constructor(usernameExpression: string, passwordExpression: string) {
    this.sources = {
      userName: evaluateCredential(usernameExpression),
      password: evaluateCredential(passwordExpression),
    };
  }

  /** The user is right when the address answers to his name and password. */
  checkBasic(address: Observable<string>): Observable<UserCheckResult> {
    return this.check(() => {
      const queryService = StaticServiceAccessor.getService('queryService');
      queryService.setCredentials(this.sources);
      return this.getCredentials().pipe(
        switchMap((credentials) =>
          address.pipe(
            switchMap((url) => queryService.get(url)),
            map(() => credentials),
          ),
        ),
        limitTime(of(false)),
      );
    });
  }

  /** The user is right when the project's user pool signs him in. The run then knows who he is. */
  checkCloud(context: Context): Observable<UserCheckResult> {
    this.isOfPool = true;
    return this.check(() =>
      this.getCredentials().pipe(
        switchMap((credentials) => this.signInToPool(credentials, context)),
        // Choosing a new password takes as long as it takes.
        limitTime(getSignIn().isAsking),
      ),
    );
  }

  private check(askServer: () => Observable<SignedInUser>): Observable<UserCheckResult> {
    if (platform.device.connectionType() === 'none') {
      return this.checkOffline('offline');
    }
    return defer(askServer).pipe(
      switchMap((user) => this.authentication.remember(user)),
      map(() => ({ result: 'success', resultComplement: 'online-success' }) as const),
      catchError((failure: unknown) => this.judge(failure)),
    );
  }

  /** Only a refusal counts against the user. When the server can't tell, the remembered users do. */
  private judge(failure: unknown): Observable<UserCheckResult> {
    if (failure instanceof NoCredentialsError) {
      return of({ result: 'error', resultComplement: 'nocredentials-error' });
    }
    if (isRefusal(failure)) {
      return this.getCredentials().pipe(
        map(({ userName }) => {
          this.authentication.removeAuthenticatedUser(userName);
          return { result: 'error', resultComplement: 'online-error' };
        }),
      );
    }
    if (failure instanceof SilenceError) {
      return this.checkOffline('timeout');
    }
    if (failure instanceof CognitoAuthError ? !failure.isFault : isAnswer(failure)) {
      return of({ result: 'error', resultComplement: 'online-error' });
    }
    console.error('manageQueryError - should not append', failure);
    return this.checkOffline('offline');
  }

  private checkOffline(way: 'offline' | 'timeout'): Observable<UserCheckResult> {
    return defer(() => {
      StaticServiceAccessor.getService('queryService').setCredentials(this.sources);
      return this.getCredentials();
    }).pipe(
      switchMap((credentials) => this.authentication.findAuthenticatedUser(credentials)),
      tap((user) => {
        if (user && this.isOfPool) {
          // What he does leaves with his own token, or with none.
          const id = user.id ?? user.userName;
          welcome(id, getSignIn().resumeUser(id));
        }
      }),
      map((user) => (user ? 'success' : 'error')),
      map((result) => ({ result, resultComplement: `${way}-${result}` })),
      catchError((failure: unknown) => {
        const hasCredentials = !(failure instanceof NoCredentialsError);
        if (hasCredentials) {
          console.error('Error during offline check', failure);
        }
        const cause = hasCredentials || way === 'timeout' ? way : 'nocredentials';
        return of({ result: 'error', resultComplement: `${cause}-error` } as const);
      }),
    );
  }

  /** Goes on to its end after nobody waits for it any more, and then still tells what it found. */
  private signInToPool(
    { userName, password }: Credentials,
    context: Context,
  ): Observable<LoginData> {
    return new Observable((subscriber) => {
      StaticConfig.lastGetCognitoToken = null;
      getSignIn().authenticateUserPool(
        String(userName),
        String(password),
        (failure, session, newPassword) => {
          if (!session) {
            console.error('Error during cognito auth', failure);
            subscriber.error(new CognitoAuthError(failure));
            return;
          }
          const user = { userName, password: newPassword ?? password, ...readNames(session) };
          TypedSecrets.add('password', user.password);
          context.loginData = user;
          if (user.id && getSignIn().getKeptUsername() === user.id) {
            welcome(user.id, session.getIdToken().getJwtToken());
          }
          if (subscriber.closed) {
            this.authentication.remember(user).subscribe();
          }
          subscriber.next(user);
          subscriber.complete();
        },
        () => !subscriber.closed,
      );
    });
  }

  private getCredentials(): Observable<Credentials> {
    return this.authentication.getCredentials(this.sources.userName, this.sources.password);
  }
}

/** With the pool of the run's own project: another one may be open meanwhile, and have asked last. */
function getSignIn(): AwsService {
  const signIn = StaticServiceAccessor.getService('awsService');
  signIn.setResourceIdentifies(StaticConfig.globalConfigDecoded.cognitoIdentity);
  return signIn;
}

/** An expression that fails gives no credential. */
function evaluateCredential(expression: string): Observable<string> {
  return defer(
    () => StaticServiceAccessor.getService('evalService').evaluate<string>(expression) ?? of(''),
  ).pipe(catchError(() => of('')));
}

/** Expressions of the project read the token of its current user. */
function welcome(user: string, token: string | null): void {
  Newcomer.enter(user);
  StaticConfig.lastGetCognitoToken = null;
  try {
    StaticServiceAccessor.getService('updateStoreService').setData('cognitoToken', token, true);
  } catch (failure) {
    console.error('The token lasts as long as the page', failure);
  }
}

function readNames(session: CognitoUserSession): Pick<LoginData, 'name' | 'id'> {
  const claims = session.getIdToken().payload as Record<string, string | undefined>;
  return { name: claims.name, id: claims['cognito:username'] };
}

/** Fails when nothing has come for a while, not counting the time for which the clock stands. */
function limitTime(isClockStopped: Observable<boolean>) {
  const silence = isClockStopped.pipe(
    switchMap((stopped) => (stopped ? NEVER : timer(TIMERS.signIn))),
    switchMap(() => throwError(() => new SilenceError())),
  );
  return <Value>(values: Observable<Value>): Observable<Value> =>
    merge(values, silence).pipe(take(1));
}

function isRefusal(failure: unknown): boolean {
  return failure instanceof CognitoAuthError
    ? failure.isRefusal
    : [401, 403].includes(statusOf(failure));
}

/** The server said no. When it is busy, or was asked too slowly, it can't tell. */
function isAnswer(failure: unknown): boolean {
  const status = statusOf(failure);
  return status >= 400 && status < 500 && ![408, 429].includes(status);
}

function statusOf(failure: unknown): number {
  return (failure as { status?: number } | null)?.status ?? 0;
}
