/*
 * Keeps settings as texts in a map, where a null change deletes its key and a read picks keys by
 * their beginning.
 */
import type { SettingsDisk } from '../settings-writer';

/** A disk in memory that can be full. */
export class TestSettingsDisk implements SettingsDisk {
  readonly texts = new Map<string, string>();
  readonly shortage = null;
  isFull = false;
  writes = 0;

  async read(beginning = ''): Promise<Map<string, string>> {
    return new Map([...this.texts].filter(([key]) => key.startsWith(beginning)));
  }

  async write(changes: ReadonlyMap<string, string | null>): Promise<void> {
    // Counted before the check, so a refused write counts too.
    this.writes++;
    await Promise.resolve();
    // Read one microtask after the call, and before the loop, so a full disk changes nothing.
    if (this.isFull) {
      throw new Error('The disk is full');
    }
    for (const [key, text] of changes) {
      if (text === null) {
        this.texts.delete(key);
      } else {
        this.texts.set(key, text);
      }
    }
  }
}
