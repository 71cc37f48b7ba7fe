import type { DatabaseSync } from 'node:sqlite';
import { inTransaction } from '../database.ts';

/** What the device log of a player holds. Anybody can send it. */
interface LogLine {
  type?: unknown;
  message?: unknown;
  /** JSON text. */
  data?: unknown;
  /** The project. */
  code?: unknown;
  /** In milliseconds since 1970. */
  timestamp?: unknown;
}

const ERRORS = ['Configuration', 'ConsoleError', 'Uncaught'];
const KEPT_LINES = 10_000;
const MOST_DATA = 300;

/** What devices report of themselves. The newest lines are kept, and the terminal tells the errors among them. */
export class DeviceLog {
  private readonly database: DatabaseSync;
  /** How often each error came today. */
  private readonly counts = new Map<string, number>();
  private today = '';

  constructor(database: DatabaseSync) {
    this.database = database;
  }

  add(lines: LogLine[]): void {
    inTransaction(this.database, () => {
      const insert = this.database.prepare('INSERT INTO device_log (line) VALUES (?)');
      lines.forEach((line) => insert.run(JSON.stringify(line)));
      this.database
        .prepare('DELETE FROM device_log WHERE id <= (SELECT MAX(id) FROM device_log) - ?')
        .run(KEPT_LINES);
    });
    lines.filter(({ type }) => ERRORS.includes(String(type))).forEach((line) => this.tell(line));
  }

  /** The first time, the tenth, the hundredth: many devices may report the same. */
  private tell({ code, message, data, timestamp }: LogLine): void {
    const error = `${code ? `${toText(code)}: ` : ''}${toText(message)}`;
    const count = this.count(error);
    if (Number.isInteger(Math.log10(count))) {
      const time = new Date(Number(timestamp) || Date.now()).toLocaleString('sv');
      const details = data && data !== 'null' ? ` ${toText(data).slice(0, MOST_DATA)}` : '';
      // A terminal obeys some signs.
      const text = `${time} ${error}${details}`.replace(/\p{Cc}+/gu, ' ');
      console.warn(`\n${text}${count > 1 ? ` (${count} times today)` : ''}`);
    }
  }

  private count(error: string): number {
    const today = new Date().toDateString();
    if (this.today !== today) {
      this.today = today;
      this.counts.clear();
    }
    const count = (this.counts.get(error) ?? 0) + 1;
    this.counts.set(error, count);
    return count;
  }
}

function toText(value: unknown): string {
  return typeof value === 'string' ? value : JSON.stringify(value);
}
