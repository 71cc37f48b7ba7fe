import type { DatabaseSync } from 'node:sqlite';
import { CLOCK_ERROR, UNNOTICED_SECONDS } from './dating.ts';

/** Devices date changes in whole seconds. */
const HALF_SECOND = 500;

/**
 * The changes of documents that were replaced by somebody who could not know them, as two devices do that synchronise at
 * once. Their devices are told, and merge both.
 */
export class CrossedChanges {
  private readonly database: DatabaseSync;
  private readonly now: () => number;
  /** When documents came in, in milliseconds. Only the last of them count. */
  private readonly arrivals = new Map<string, number>();

  constructor(database: DatabaseSync, now: () => number) {
    this.database = database;
    this.now = now;
    database.exec(`CREATE TABLE IF NOT EXISTS xxx_crossed (
      name TEXT, key INTEGER, time REAL, PRIMARY KEY (name, key, time)) WITHOUT ROWID`);
  }

  noteArrival(name: string, key: number): void {
    this.arrivals.set(`${name} ${key}`, this.now());
  }

  /**
   * Whether a device knows the stored version when it sends another one: then that is dated after it, and after it came
   * in. Both times are in seconds.
   */
  isKnown(name: string, key: number, stored: number, time: number): boolean {
    const next = stored + UNNOTICED_SECONDS + 1 - CLOCK_ERROR;
    const arrival = this.arrivals.get(`${name} ${key}`) ?? 0;
    const isFresh = next * 1000 > this.now();
    return time >= next && (isFresh || time * 1000 > arrival + HALF_SECOND);
  }

  /** Notes when the version changed that does not count. */
  add(name: string, key: number, time: number): void {
    this.database
      .prepare('INSERT OR IGNORE INTO xxx_crossed VALUES (?, ?, ?)')
      .run(name, key, time);
  }

  /** The times of such versions, by the keys of their documents. */
  find(name: string): Map<number, number[]> {
    const rows = this.database
      .prepare('SELECT key, time FROM xxx_crossed WHERE name = ?')
      .all(name);
    const times = new Map<number, number[]>();
    for (const { key, time } of rows) {
      times.set(Number(key), [...(times.get(Number(key)) ?? []), Number(time)]);
    }
    return times;
  }
}
