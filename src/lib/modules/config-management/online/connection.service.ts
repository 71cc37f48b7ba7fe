import { HttpClient } from '@angular/common/http';
import type { HttpErrorResponse, HttpHeaders } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { catchError, finalize, map, of, share, Subject, throwError } from 'rxjs';
import type { Observable } from 'rxjs';

import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { CognitoAuthError } from '#lib/authentication/cognito-auth-error';
import type { ProjectEntry } from '#lib/documents/server-messages';
import { EnvironmentLoader } from '#variant/shared/environment/environment-loader';
import { DesignerAwsService } from './designer-aws.service';
import { NoticesService } from './notices.service';

/** The designer's own sign-in, and what he may open with it. */
@Injectable({ providedIn: 'root' })
export class ConnectionService {
  /** The ID token of the session. */
  token: string | null = null;
  isConnected = false;
  /** Emits true each time the projects have been listed, and false at sign-out. */
  readonly connectionObs = new Subject<boolean>();
  projectList: ProjectEntry[] = [];
  /** What went wrong last. */
  error = '';
  user: Record<string, unknown> | null = null;
  /** Emits whether the designer has signed in again. His screen says how. */
  askToSignIn: (userName: string) => Observable<boolean> = () => of(false);

  /** One question for all requests that wait. */
  private signingIn?: Observable<unknown>;
  private readonly http = inject(HttpClient);
  private readonly signIn = inject(DesignerAwsService);
  private readonly notices = inject(NoticesService);

  constructor() {
    this.reloadUserFromSession().subscribe({
      next: () => this.getProjectList(),
      error: (failure) => console.log('Not possible to load user from session : ', failure),
    });
  }

  login(userName: string, password: string): void {
    this.signIn.authenticateUserPool(userName, password, (failure, session) => {
      if (session) {
        this.takeToken(session.getIdToken().getJwtToken());
        this.getProjectList();
      } else {
        this.error = failure?.message ?? '';
      }
    });
  }

  /** Ends the session, so that the next start does not resume it. */
  logout(): void {
    this.signIn.signOut();
    this.isConnected = false;
    this.token = null;
    this.user = null;
    this.error = '';
    this.connectionObs.next(false);
    StaticConfig.configLoading.next('no');
  }

  forgotPassword(userName: string): void {
    this.signIn.forgotPassword(userName, (failure) => this.reportNewPassword(failure));
  }

  resetPassword(oldPassword: string, newPassword: string): void {
    this.signIn.resetPassword(oldPassword, newPassword, (failure) =>
      this.reportNewPassword(failure),
    );
  }

  /**
   * Emits once there is a new token. When the session has ended, the designer signs in again, and nothing that
   * he works on moves.
   */
  renewSession(): Observable<unknown> {
    // A refusal makes the browser forget him.
    const userName = this.signIn.getKeptUsername() ?? '';
    return this.reloadUserFromSession().pipe(
      catchError((failure: Error) => {
        if (!this.isConnected || !isRefusal(failure)) {
          return throwError(() => failure);
        }
        this.signingIn ??= this.askToSignIn(userName).pipe(
          map((isSignedIn) => {
            if (!isSignedIn) {
              throw failure;
            }
          }),
          finalize(() => (this.signingIn = undefined)),
          share(),
        );
        return this.signingIn;
      }),
    );
  }

  /** Calls back with what went wrong, or with an empty text. */
  signInAgain(userName: string, password: string, callback: (error: string) => void): void {
    this.signIn.authenticateUserPool(userName, password, (failure, session) => {
      if (session) {
        this.takeToken(session.getIdToken().getJwtToken());
      }
      callback(session ? '' : (failure?.message ?? 'Erreur'));
    });
  }

  /** Emits once the kept session has given a new token. */
  reloadUserFromSession(): Observable<void> {
    return this.signIn
      .loadUserSession()
      .pipe(map((session) => this.takeToken(session.getIdToken().getJwtToken())));
  }

  getProjectList(): void {
    const url = `${EnvironmentLoader.getConfigUrl()}/project/get-all`;
    this.http.get<ProjectEntry[]>(url, { headers: this.getConfigAccessHeaders() }).subscribe({
      next: (projects) => {
        this.projectList = projects.map(({ code, name }) => ({ code, name }));
        this.isConnected = true;
        this.error = '';
        this.connectionObs.next(true);
      },
      error: (failure: HttpErrorResponse) => {
        console.error('the projects could not be listed', failure);
        this.error =
          failure.status === 401
            ? 'Erreur : username ou mot de passe incorrect'
            : 'Erreur : veuillez réessayer ultérieurement';
      },
    });
  }

  getConfigAccessHeaders(): HttpHeaders {
    return this.signIn.getAccessHeaders(this.token ?? '');
  }

  private takeToken(token: string): void {
    this.token = token;
    this.userDataFromUserPools(token);
  }

  private userDataFromUserPools(token: string): void {
    const error = (failure: Error) => (this.error = failure.message);
    this.signIn.postInfoApiUserPools(token).subscribe({ error });
    this.signIn.getInfoApiUserPools(token).subscribe({
      next: (user) => (this.user = user ?? null),
      error,
    });
  }

  private reportNewPassword(failure: Error | null): void {
    this.error = failure?.message ?? '';
    if (!failure) {
      this.notices.show('Mot de passe modifié');
    }
  }
}

/** The pool does not renew the session, or nobody is kept any more. When it can't be asked, nobody knows. */
function isRefusal({ message, cause }: Error): boolean {
  return message.endsWith('no user') || new CognitoAuthError(cause).isRefusal;
}
