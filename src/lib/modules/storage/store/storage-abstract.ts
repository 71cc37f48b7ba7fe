import { Injectable } from '@angular/core';

/** The application's persistent settings: one JSON value for each key. */
@Injectable()
export abstract class StorageAbstract {
  /** Keeps no entry when there is no value. Fails when the value has no JSON text or the storage is full. */
  abstract setItem(key: string, value: unknown): void;
  /** The stored value, or null when there is none. Fails when the stored text is not JSON. */
  abstract getItem(key: string): unknown;
  abstract removeItem(key: string): void;
  abstract key(position: number): string | null;
  abstract clear(): void;
  abstract length(): number;
  abstract getAllKeys(): string[];
}
