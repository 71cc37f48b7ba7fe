import { createHash } from 'node:crypto';
import { setTimeout as wait } from 'node:timers/promises';

/** So many mistakes cost nobody any time. */
const FREE_GUESSES = 5;
const FIRST_WAIT = 1000;
const LONGEST_WAIT = 10_000;
const MEMORY = 15 * 60 * 1000;
const MOST_TRIED = 10_000;

/**
 * Slows down who tries one password after the other for a name. Nobody is locked out: the right one is taken as long as
 * guesses go on, after a wait.
 */
export class Guesses {
  /** By name, however that is written. */
  private readonly counts = new Map<string, number>();
  /** Devices send the same credentials with each request. */
  private readonly tried = new Set<string>();

  /** Ends when the next password for the name may be looked at. */
  async slowDown(name: string, credentials?: string): Promise<void> {
    const excess = (this.counts.get(name.toLowerCase()) ?? 0) - FREE_GUESSES;
    if (excess >= 0 && !(credentials && this.tried.has(hash(credentials)))) {
      await wait(Math.min(FIRST_WAIT * 2 ** excess, LONGEST_WAIT));
    }
  }

  /** Notes what a look at a password has shown. */
  note(name: string, isRight: boolean, credentials?: string): void {
    const isNew = !credentials || !this.tried.has(hash(credentials));
    if (credentials && isNew) {
      if (this.tried.size >= MOST_TRIED) {
        this.tried.clear();
      }
      this.tried.add(hash(credentials));
    }
    if (!isRight && isNew) {
      this.count(name.toLowerCase(), 1);
      setTimeout(() => this.count(name.toLowerCase(), -1), MEMORY).unref();
    }
  }

  private count(name: string, change: number): void {
    const count = (this.counts.get(name) ?? 0) + change;
    if (count > 0) {
      this.counts.set(name, count);
    } else {
      this.counts.delete(name);
    }
  }
}

function hash(credentials: string): string {
  return createHash('sha256').update(credentials).digest('base64');
}
