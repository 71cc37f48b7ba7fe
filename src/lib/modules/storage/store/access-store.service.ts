import { inject, Injectable } from '@angular/core';
import type { CognitoUserSession } from 'amazon-cognito-identity-js';
import { catchError, defer, map, of, throwError } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentFilter, DocumentSort, StoredDocument } from '#lib/documents/document-types';
import { Config } from '#lib/shared/config';
import type { NamedServices } from '#lib/shared/named-services/named-services';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { awaitAnswer } from '#lib/shared/utils/awaited-answers';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { platform } from '#platform';
import { Store } from './store';
import type { ReadType } from './store';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    accessStoreService: AccessStoreService;
  }
}

/** Reads the values, secrets and documents of the loaded project. Expressions call it by these names. */
@Injectable({ providedIn: 'root' })
export class AccessStoreService {
  private readonly store = inject(Store);
  private readonly database = inject(DatabaseSQLService);

  getData<Value = unknown>(key: string, type: 'static', reload?: boolean): Value | undefined;
  getData<Value = unknown>(
    key: string,
    type?: ReadType,
    reload?: boolean,
  ): Observable<Value | undefined>;
  getData(key: string, type?: ReadType, reload = false): unknown {
    return this.store.getData(this.keyWithProject(key), type, reload);
  }

  /** Reads a value that belongs to no project. */
  getConfigData<Value = unknown>(key: string, type: 'static', reload?: boolean): Value | undefined;
  getConfigData<Value = unknown>(
    key: string,
    type?: ReadType,
    reload?: boolean,
  ): Observable<Value | undefined>;
  getConfigData(key: string, type?: ReadType, reload = false): unknown {
    return this.store.getData(key, type, reload);
  }

  /** Emits the secret, or null when there is none. */
  getCryptedData(key: string): Observable<string | null> {
    const secret = platform.secureStore.get(this.keyWithProject(key));
    TypedSecrets.add(key, secret);
    return of(secret);
  }

  /** The value as text; no digest is computed. Fails when there is no value. */
  getSha256(key: string, type: 'static', reload?: boolean): string;
  getSha256(key: string, type?: ReadType, reload?: boolean): Observable<string>;
  getSha256(key: string, type?: ReadType, reload = false): string | Observable<string> {
    return type === 'static'
      ? toText(this.getData(key, 'static', reload))
      : this.getData(key, type, reload).pipe(map(toText));
  }

  /** Emits the identity token of the signed-in user, or null. */
  getCognitoToken(): Observable<string | null> {
    return this.loadSession().pipe(
      map((session) => session.getIdToken().getJwtToken()),
      catchError(() => of(null)),
    );
  }

  /**
   * Emits the name of the signed-in user, or fails when there is none. Without a connection tokens
   * expire and can't be renewed, but the user's database still has to open.
   */
  getCognitoUsername(): Observable<string> {
    return defer(() => {
      const userName = this.getSignInService().getKeptUsername();
      return userName ? of(userName) : throwError(() => new Error('no user'));
    });
  }

  getCognitoIsConnected(): Observable<boolean> {
    return this.loadSession().pipe(
      map(() => true),
      catchError(() => of(false)),
    );
  }

  logCurrentState(): void {
    this.store.logCurrentState();
  }

  getStoreState(): Record<string, unknown> {
    return this.store.getStoreState();
  }

  /** Emits every document of the table. Fails when the read fails, since some act on what is missing. */
  getAllDocumentForTable(
    table: string,
    withRelations?: boolean,
    includeDeleted?: boolean,
  ): Observable<StoredDocument[]> {
    return awaitAnswer(this.database.getAllDocuments(table, withRelations, includeDeleted));
  }

  /** Emits the documents that match and are not deleted. A failing read is logged and emits none. */
  getDocuments(
    table: string,
    filters: DocumentFilter[],
    sorts: DocumentSort[],
    context: object = {},
    withRelations?: boolean,
    limit?: number | null,
  ): Observable<StoredDocument[]> {
    return awaitAnswer(
      this.database.getFilterDocuments(table, filters, sorts, context, withRelations, limit, false),
    );
  }

  /** Like `getDocuments`, but fails when the read fails: for callers that act on what is missing. */
  getDocumentsOrFail(
    table: string,
    filters: DocumentFilter[],
    sorts: DocumentSort[] = [],
    context: object = {},
    withRelations?: boolean,
    limit?: number | null,
  ): Observable<StoredDocument[]> {
    const query = { table, filters, sorts, context, withRelations, limit, includeDeleted: false };
    return awaitAnswer(this.database.findDocuments(query));
  }

  /** Emits the one document that matches and is not deleted, or null. Fails when several match or the read fails. */
  getDocument(
    table: string,
    filters: DocumentFilter[],
    context: object = {},
    withRelations?: boolean,
  ): Observable<StoredDocument | null> {
    return awaitAnswer(this.database.getDocument(table, filters, context, withRelations));
  }

  keyWithProject(key: string): string {
    return `${StaticConfig.configCode}_${key}`;
  }

  logAllLocalDataReport(): void {
    this.logLocalDataReport();
    this.logLocalCryptedDataReport();
    this.logDatabaseTableReport();
  }

  logLocalDataReport(): void {
    console.log('STORAGE REPORT ');
    Object.keys(this.store.getAllData()).forEach((key) => console.log(`storage ${key}`));
  }

  /** Tells which sign-in secrets are there, never what they are. */
  logLocalCryptedDataReport(): void {
    console.log('CRYPTED STORAGE REPORT ');
    if (Config.IS_WEB) {
      console.log('no crypted data on web');
      return;
    }
    for (const code of [...this.reportedProjectCodes, 'null']) {
      for (const secret of ['loginNniCrypted', 'loginPasswordCrypted']) {
        for (const key of [secret, `${code}_${secret}`]) {
          const isPresent = platform.secureStore.get(key) !== null;
          console.log(`crypted storage ${key} -> ${isPresent ? 'present' : 'absent'}`);
        }
      }
    }
  }

  logDatabaseTableReport(): void {
    console.log('DATABASE REPORT');
    const names = ['Main'];
    for (const code of [...this.reportedProjectCodes, 'null', null]) {
      for (const instance of ['DEV', 'PROD', 'PROD21', 'null', null]) {
        for (const user of ['null', null]) {
          const parts = [code, instance, user].filter((part) => part !== null);
          names.push(parts.length ? ['TA', ...parts].join('_') : 'Main');
        }
      }
    }
    names
      .filter((name) => this.database.dbExists(name))
      .forEach((name) => console.log('database exists', name));
  }

  private get reportedProjectCodes(): string[] {
    return StaticConfig.configCode ? [StaticConfig.configCode] : [];
  }

  private loadSession(): Observable<CognitoUserSession> {
    return defer(() => this.getSignInService().loadUserSession());
  }

  private getSignInService(): NamedServices['awsService'] {
    const signIn = StaticServiceAccessor.getService('awsService');
    signIn.setResourceIdentifies(StaticConfig.globalConfigDecoded.cognitoIdentity);
    return signIn;
  }
}

function toText(value: unknown): string {
  if (value === undefined || value === null) {
    throw new Error('There is no value to turn into text');
  }
  return String(value);
}
