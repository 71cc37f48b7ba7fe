import { HttpHeaders } from '@angular/common/http';
import { inject, Injectable } from '@angular/core';
import { concatMap, defer, first, map, Observable, of, shareReplay } from 'rxjs';
import type { ApiHeader } from '#lib/config-management/model/global-pieces/api-header';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ApiHeaderEntry } from '#lib/documents/config-document';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { toBase64 } from '#lib/shared/utils/to-base64';
import { AccessStoreService } from '#lib/storage/store/access-store.service';

/** Who signs in to the project's back end. */
export interface Credentials {
  userName: string;
  password: string;
}

/** For how many seconds a cloud token is used before a newer one is asked for. */
const TOKEN_LIFETIME = 600;

/** Makes the headers of the requests to the project's back end. */
@Injectable({ providedIn: 'root' })
export class HeadersService {
  private readonly evalService = inject(EvalService);
  private readonly accessStoreService = inject(AccessStoreService);

  /**
   * Emits the headers for the credentials: who asks, then what the project configures. Without a cloud
   * token of its own, a request takes the one that was set last.
   */
  getHeaders(
    credentials: Observable<Credentials> | undefined,
    cloudToken?: Observable<string>,
  ): Observable<HttpHeaders> {
    if (!credentials) {
      throw new Error('credentials should be defined');
    }
    return credentials.pipe(
      concatMap((record) => {
        const apiHeader = this.getApiHeader();
        const authorization = this.isCognitoAuth()
          ? (cloudToken?.pipe(map(toTokenHeader)) ?? of(this.getTokenHeader()))
          : of(this.getBasicHeaders(record, apiHeader));
        return apiHeader.headers.reduce(
          (headers, entry) => headers.pipe(concatMap((all) => this.addHeader(all, entry))),
          authorization,
        );
      }),
    );
  }

  /** Emits when there is a cloud token for the next requests. */
  setCognitoToken(credentials: Observable<Credentials>): Observable<void> {
    return credentials.pipe(
      concatMap((record) => {
        const timestamp = Math.round(Date.now() / 1000);
        const cached = StaticConfig.lastGetCognitoToken;
        if (cached && timestamp - cached.timestamp < TOKEN_LIFETIME) {
          return of(undefined);
        }
        return this.getCognitoToken(record).pipe(
          map((token) => {
            StaticConfig.lastGetCognitoToken = { token, timestamp };
          }),
        );
      }),
    );
  }

  /**
   * Emits a cloud token for the credentials at each subscription, a new one when it has got old. That is never the
   * one of somebody who has signed in since.
   */
  createCloudToken(credentials: Credentials): Observable<string> {
    const signIn = StaticServiceAccessor.getService('awsService');
    const user = signIn.getKeptUsername();
    let token: Observable<string> | undefined;
    let renewAt = 0;
    return defer(() => {
      if (!token || Date.now() >= renewAt) {
        if (user && user !== signIn.getKeptUsername()) {
          throw new Error('Another user has signed in');
        }
        token = this.getCognitoToken(credentials).pipe(shareReplay(1));
        renewAt = Date.now() + TOKEN_LIFETIME * 1000;
      }
      return token;
    });
  }

  /** Whether users of the project sign in to its cloud user pool. */
  isCognitoAuth(): boolean {
    const { apiURL, clientId, identityPool, paranoia, region, userPoolId } =
      StaticConfig.globalConfigDecoded.cognitoIdentity;
    return [apiURL, clientId, identityPool, paranoia, region, userPoolId].every(Boolean);
  }

  private getApiHeader(): ApiHeader {
    const { globalConfigDecoded } = StaticConfig.config;
    if (!globalConfigDecoded) {
      throw new Error('globalExecutedConfigDecoded not loaded');
    }
    if (!globalConfigDecoded.apiHeader?.headers) {
      throw new Error('Api hearder should be defined');
    }
    return globalConfigDecoded.apiHeader;
  }

  private getTokenHeader(): HttpHeaders {
    const cached = StaticConfig.lastGetCognitoToken;
    if (!cached) {
      throw new Error('There is no cloud token: nobody has signed in');
    }
    return toTokenHeader(cached.token);
  }

  /** A header that the project configures itself is left to it. */
  private getBasicHeaders(
    { userName, password }: Credentials,
    { headers, authenticationKey }: ApiHeader,
  ): HttpHeaders {
    const basic = `Basic ${toBase64(`${userName}:${password}`)}`;
    let all = new HttpHeaders();
    if (authenticationKey && !headers.some(({ key }) => key === authenticationKey)) {
      all = all.set(authenticationKey, basic);
    }
    return this.findAuthorizationKey(headers) ? all : all.set('Authorization', basic);
  }

  private findAuthorizationKey(headers: readonly ApiHeaderEntry[]): boolean {
    return headers.some(({ key }) => key === 'Authorization');
  }

  private addHeader(
    headers: HttpHeaders,
    { key, value, evaluate }: ApiHeaderEntry,
  ): Observable<HttpHeaders> {
    const values = evaluate ? this.evalService.getValue(value).pipe(first()) : of(value);
    return values.pipe(map((text) => headers.append(key, String(text))));
  }

  /** The token of the signed-in user, or of a new sign-in. */
  private getCognitoToken(credentials: Credentials): Observable<string> {
    return this.accessStoreService
      .getCognitoToken()
      .pipe(concatMap((token) => (token ? of(token) : this.cognitoAuthenticate(credentials))));
  }

  private cognitoAuthenticate({ userName, password }: Credentials): Observable<string> {
    const signIn = StaticServiceAccessor.getService('awsService');
    return new Observable((subscriber) =>
      signIn.authenticateUserPool(
        userName,
        password,
        (failure, session) => {
          const user = signIn.getKeptUsername();
          // The credentials may already be those of somebody who is about to sign in.
          if (session && (!user || user === session.getIdToken().payload['cognito:username'])) {
            subscriber.next(session.getIdToken().getJwtToken());
            subscriber.complete();
          } else {
            subscriber.error(new Error('cognito auth failure', { cause: failure }));
          }
        },
        // A synchronisation lets nobody in.
        () => false,
      ),
    );
  }
}

function toTokenHeader(token: string): HttpHeaders {
  return new HttpHeaders({ Authorization: token });
}
