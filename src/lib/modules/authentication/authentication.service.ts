import { Injectable, inject } from '@angular/core';
import { catchError, defaultIfEmpty, defer, forkJoin, from, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Credentials } from '#lib/actions/framework/http/headers.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { currentValue } from '#lib/shared/utils/current-value';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { NoCredentialsError } from './no-credentials-error';
import type { ChosenPassword } from './password-questions';

declare module '#lib/shared/named-services/named-services' {
  interface NamedServices {
    authenticationService: AuthenticationService;
  }
}

/** Somebody who signed in on this device. */
export interface AuthenticatedUser {
  userName: string;
  /** See `hashPassword`. */
  hasedPassword: string;
  /** How the cloud sign-in calls the user, for readers. */
  name?: string;
  id?: string;
}

export type SignedInUser = Credentials & Pick<AuthenticatedUser, 'name' | 'id'>;

/** Remembers who signed in to the project, so that they can do so without a connection. */
@Injectable({ providedIn: 'root' })
export class AuthenticationService {
  private readonly accessStoreService = inject(AccessStoreService);
  private readonly updateStoreService = inject(UpdateStoreService);

  /** Every protected page asks for the same user again, and a hash takes its time. */
  private lastCheck?: { password: string; hash: string; isRight: Promise<boolean> };

  /** Emits the last values of both sources, of one that never ends its present one. Fails with `NoCredentialsError` without one. */
  getCredentials(
    userNameSource: Observable<string>,
    passwordSource: Observable<string>,
  ): Observable<Credentials> {
    const sources = [userNameSource, passwordSource].map((source) =>
      source.pipe(currentValue(), defaultIfEmpty('')),
    );
    return forkJoin(sources).pipe(
      map(([userName, password]) => {
        if (!userName || !password) {
          throw new NoCredentialsError();
        }
        return { userName, password };
      }),
    );
  }

  /**
   * Emits once the user is remembered, in place of what was known of the same user name. The password counts
   * under his other names, too.
   */
  saveAuthenticatedUser({ userName, password, name, id }: SignedInUser): Observable<void> {
    return defer(async () => (await loadHashing()).hashPassword(String(password))).pipe(
      map((hasedPassword) => {
        const user = { userName: String(userName), hasedPassword, name, id };
        const others = this.readOtherUsers(userName).map((other) =>
          id && other.id === id ? { ...other, hasedPassword } : other,
        );
        this.writeUsers([...others, user]);
      }),
    );
  }

  /** Remembers somebody whom the server knows, or emits all the same when there is no room for that. */
  remember(user: SignedInUser): Observable<void> {
    return this.saveAuthenticatedUser(user).pipe(
      catchError((failure: unknown) => {
        console.error('The user cannot be remembered', failure);
        return of(undefined);
      }),
    );
  }

  /** Emits once a password that a user has chosen counts here as well. */
  changePassword({ userName, password }: ChosenPassword): Observable<void> {
    const known = this.readUsers().find((user) => [user.userName, user.id].includes(userName));
    return known ? this.remember({ ...known, password }) : of(undefined);
  }

  /** Emits the remembered user with this name and password, or `undefined`. */
  findAuthenticatedUser(credentials: Credentials): Observable<AuthenticatedUser | undefined> {
    return defer(() => {
      const userName = String(credentials.userName);
      const user = this.readUsers().find((known) => known.userName === userName);
      const isRight = user && this.check(String(credentials.password), user.hasedPassword);
      return isRight
        ? from(isRight).pipe(map((right) => (right ? user : undefined)))
        : of(undefined);
    });
  }

  /** Under which other names the user has signed in here whom the user pool calls by this one, also in small letters. */
  getOtherNames(id: string): string[] {
    const names = this.readUsers()
      .filter((user) => user.id === id)
      .flatMap(({ userName }) => [userName, userName.toLowerCase()]);
    return [...new Set(names)].filter((name) => name !== id);
  }

  removeAuthenticatedUser(userName: string): void {
    this.writeUsers(this.readOtherUsers(userName));
    console.log('removeAuthenticatedUser', userName);
  }

  getUserStorageKey(): string {
    return `AuthenticatedUsers_${StaticConfig.configCode}`;
  }

  private check(password: string, hash: string): Promise<boolean> {
    if (this.lastCheck?.password !== password || this.lastCheck.hash !== hash) {
      this.lastCheck = {
        password,
        hash,
        isRight: loadHashing().then(({ matchesHash }) => matchesHash(password, hash)),
      };
    }
    return this.lastCheck.isRight;
  }

  private readUsers(): AuthenticatedUser[] {
    const key = this.getUserStorageKey();
    return this.accessStoreService.getData<AuthenticatedUser[]>(key, 'static', true) ?? [];
  }

  private readOtherUsers(userName: string): AuthenticatedUser[] {
    return this.readUsers().filter((user) => user.userName !== String(userName));
  }

  private writeUsers(users: AuthenticatedUser[]): void {
    this.updateStoreService.setData(this.getUserStorageKey(), users, true);
  }
}

/** Most projects sign nobody in. */
function loadHashing(): Promise<typeof import('./password-hash')> {
  return import('./password-hash');
}
