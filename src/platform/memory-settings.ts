/*
 * Serves settings from a map that subclasses may fill directly.
 */
import type { Settings } from './platform';

/** Texts that last as long as the page. */
export class MemorySettings implements Settings {
  protected readonly texts = new Map<string, string>();

  get(key: string): string | null {
    return this.texts.get(key) ?? null;
  }

  set(key: string, value: string): void {
    this.texts.set(key, value);
  }

  remove(key: string): void {
    this.texts.delete(key);
  }

  keys(): string[] {
    // A fresh array, so a caller may remove keys while going through it.
    return [...this.texts.keys()];
  }
}
