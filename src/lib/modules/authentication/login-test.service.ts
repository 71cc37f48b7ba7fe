import { Injectable, inject } from '@angular/core';
import { catchError, of, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredPage } from '#lib/documents/config-document';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { AuthenticationService } from './authentication.service';

/** Knows which pages ask for a sign-in, and asks as the project wants it whether there is one. */
@Injectable({ providedIn: 'root' })
export class LoginTestService {
  private readonly evalService = inject(EvalService);
  private readonly authenticationService = inject(AuthenticationService);

  isProtected({ object }: StoredPage): boolean {
    const isLoginPage = object.route === StaticConfig.globalConfigDecoded.loginPage;
    return !isLoginPage && object.loginProtected !== false;
  }

  /** Emits what counts as true while somebody is. */
  run(): Observable<unknown> {
    const { useCustomLoginTest, loginTest } = StaticConfig.globalConfigDecoded;
    if (!useCustomLoginTest) {
      return this.findRememberedUser();
    }
    return loginTest === true ? of(true) : this.evaluate(loginTest, false);
  }

  /** Emits the user that signed in before with the credentials that the project names. */
  private findRememberedUser(): Observable<unknown> {
    const { loginTestUsername, loginTestPassword } = StaticConfig.globalConfigDecoded;
    return this.authenticationService
      .getCredentials(this.evaluate(loginTestUsername, ''), this.evaluate(loginTestPassword, ''))
      .pipe(
        switchMap((credentials) => this.authenticationService.findAuthenticatedUser(credentials)),
        catchError(() => of(false)),
      );
  }

  private evaluate<Value>(expression: string, whenFailed: Value): Observable<Value> {
    const value = this.evalService.evaluate<Value>(expression) ?? of(whenFailed);
    return value.pipe(catchError(() => of(whenFailed)));
  }
}
