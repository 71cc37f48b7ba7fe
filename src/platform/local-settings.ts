/*
 * Works on the browser's local storage until load is called, then passes each call to the copy.
 * Keys set or removed before that are collected and given to the copy when it is made.
 */
import { CopiedSettings } from './copied-settings';
import type { SettingsCopyDisk } from './copied-settings';
import type { Settings } from './platform';

/** The local storage of the browser, and a copy of it as soon as that is loaded. */
export class LocalSettings implements Settings {
  private copied: CopiedSettings | null = null;
  private readonly early = new Set<string>();

  async load(disk: SettingsCopyDisk): Promise<void> {
    // Assigned before the wait, so calls that come while the disk is read already go to the copy.
    this.copied = new CopiedSettings(this.early);
    await this.copied.load(disk);
  }

  get(key: string): string | null {
    return this.copied ? this.copied.get(key) : localStorage.getItem(key);
  }

  set(key: string, value: string): void {
    if (this.copied) {
      this.copied.set(key, value);
    } else {
      localStorage.setItem(key, value);
      this.early.add(key);
    }
  }

  remove(key: string): void {
    if (this.copied) {
      this.copied.remove(key);
    } else {
      localStorage.removeItem(key);
      this.early.add(key);
    }
  }

  keys(): string[] {
    return this.copied?.keys() ?? Object.keys(localStorage);
  }
}
