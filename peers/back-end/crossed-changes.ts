import type { DatabaseSync } from 'node:sqlite';
import { getColumns } from './columns.ts';
import { CLOCK_ERROR, UNNOTICED_SECONDS } from './dating.ts';

/** Devices date changes in whole seconds. */
const HALF_SECOND = 0.5;

/** For how many seconds a device may have been away that still has to learn of something: a year. */
const LONGEST_ABSENCE = 366 * 24 * 60 * 60;

/**
 * The changes of documents that were replaced by somebody who could not know them, as two devices do that synchronise at
 * once. Their devices are told, and merge both.
 */
export class CrossedChanges {
  private readonly database: DatabaseSync;
  private readonly now: () => number;

  /** The clock answers milliseconds since 1970. All other times are in seconds. */
  constructor(database: DatabaseSync, now: () => number) {
    this.database = database;
    this.now = () => now() / 1000;
    database.exec(`
      CREATE TABLE IF NOT EXISTS xxx_crossed (
        name TEXT, key INTEGER, time REAL, PRIMARY KEY (name, key, time)) WITHOUT ROWID;
      CREATE TABLE IF NOT EXISTS xxx_late (
        name TEXT, key INTEGER, arrival REAL, PRIMARY KEY (name, key)) WITHOUT ROWID;
    `);
    if (!getColumns(database, 'xxx_crossed').has('noted')) {
      // Those that are there already count as new.
      database.exec(`ALTER TABLE xxx_crossed ADD COLUMN noted REAL DEFAULT ${this.now()}`);
    }
  }

  /** Notes when a version came in, if somebody who does not know it may have dated his own after it by then. */
  noteArrival(name: string, key: number, time: number): void {
    if (this.now() + HALF_SECOND >= getNextTime(time)) {
      this.database
        .prepare('INSERT OR REPLACE INTO xxx_late VALUES (?, ?, ?)')
        .run(name, key, this.now());
    }
  }

  /**
   * Whether a device knows the stored version when it sends another one: then that is dated after it, and after it came
   * in.
   */
  isKnown(name: string, key: number, stored: number, time: number): boolean {
    const next = getNextTime(stored);
    if (time < next || next > this.now()) {
      return time >= next;
    }
    const late = this.database
      .prepare('SELECT arrival FROM xxx_late WHERE name = ? AND key = ?')
      .get(name, key);
    return time > Number(late?.['arrival'] ?? 0) + HALF_SECOND;
  }

  /** Notes when the version changed that does not count. */
  add(name: string, key: number, time: number): void {
    this.database
      .prepare('INSERT OR IGNORE INTO xxx_crossed VALUES (?, ?, ?, ?)')
      .run(name, key, time, this.now());
  }

  /** The times of such versions, by the keys of their documents. */
  find(name: string): Map<number, number[]> {
    this.forget();
    const rows = this.database
      .prepare('SELECT key, time FROM xxx_crossed WHERE name = ?')
      .all(name);
    const times = new Map<number, number[]>();
    for (const { key, time } of rows) {
      times.set(Number(key), [...(times.get(Number(key)) ?? []), Number(time)]);
    }
    return times;
  }

  private forget(): void {
    const time = this.now() - LONGEST_ABSENCE;
    this.database.prepare('DELETE FROM xxx_crossed WHERE noted < ?').run(time);
    this.database.prepare('DELETE FROM xxx_late WHERE arrival < ?').run(time);
  }
}

/** From when on a device dates what it makes of a version. */
function getNextTime(time: number): number {
  return time + UNNOTICED_SECONDS + 1 - CLOCK_ERROR;
}
