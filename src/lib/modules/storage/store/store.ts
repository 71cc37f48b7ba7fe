import { inject, Injectable } from '@angular/core';
import { BehaviorSubject, distinctUntilChanged, map, take } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { Workplace } from '#lib/config-management/model/state/workplace';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { StorageService } from './storage.service';

export interface StoreState {
  data: Record<string, unknown>;
  tables: Record<string, unknown>;
}

export const INITIAL_STATE: StoreState = { data: {}, tables: {} };

/** How a value is read: now ("static"), as a stream of one value, or as a stream that follows its changes. */
export type ReadType = 'static' | 'oneAnswer' | (string & {});

const SETTINGS_KEYS = ['localStorageConfig', 'localStorageGit', 'localStorageState'];
/** What the player notes for its next start, as plain text. */
const START_KEYS = ['app_first_kinds', 'app_first_language', 'last_database'];
const UNREPORTED_KEYS = [...SETTINGS_KEYS, ...START_KEYS, 'tavlo-app-logs', '__IS_FIRST_RUN__'];

/** The named values of the running application. Those that are persisted outlive it. */
@Injectable({ providedIn: 'root' })
export class Store {
  private readonly storage = inject(StorageService);
  private readonly state = new BehaviorSubject<StoreState>(structuredClone(INITIAL_STATE));

  get value(): StoreState {
    return this.state.value;
  }

  /** Whoever follows the key hears of the value before it is persisted. */
  setData(key: string, value: unknown, persist = false): void {
    this.value.data[key] = value;
    this.publish();
    if (persist) {
      this.storage.setItem(key, value);
    }
  }

  /** With `reload`, the persisted value first replaces the one in memory, even when there is none. */
  getData<Value = unknown>(key: string, type: 'static', reload?: boolean): Value | undefined;
  getData<Value = unknown>(
    key: string,
    type?: ReadType,
    reload?: boolean,
  ): Observable<Value | undefined>;
  getData(key: string, type?: ReadType, reload = false): unknown {
    if (reload) {
      this.setData(key, this.storage.getItem(key));
    }
    if (type === 'static') {
      return this.value.data[key];
    }
    const values = Workplace.hear(
      this.state.pipe(
        map(({ data }) => data[key]),
        distinctUntilChanged(),
      ),
    );
    return type === 'oneAnswer' ? values.pipe(take(1)) : values;
  }

  removeData(key: string, persist = false): void {
    delete this.value.data[key];
    this.publish();
    if (persist) {
      this.storage.removeItem(key);
    }
  }

  /** What is persisted for the projects, read from the settings storage. */
  getAllData(): Record<string, unknown> {
    const keys = this.storage
      .getAllKeys()
      .filter((key) => !UNREPORTED_KEYS.includes(key) && !key.startsWith('Cognito'));
    return Object.fromEntries(keys.map((key) => [key, this.storage.getItem(key)]));
  }

  /** What is in memory, apart from the player's own settings. */
  getStoreState(): Record<string, unknown> {
    const entries = Object.entries(this.value.data);
    return Object.fromEntries(entries.filter(([key]) => !SETTINGS_KEYS.includes(key)));
  }

  loadState(state: StoreState): void {
    this.state.next(state);
  }

  logCurrentState(): void {
    const prefix = `${StaticConfig.configCode}_`;
    const data = Object.entries(this.value.data).map(([key, value]) => [
      key,
      TypedSecrets.isSecret(key.replace(prefix, ''), value) ? '***' : value,
    ]);
    console.log({ ...this.value, data: Object.fromEntries(data) });
  }

  private publish(): void {
    this.state.next({ ...this.value });
  }
}
