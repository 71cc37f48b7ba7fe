import { Workplace } from './workplace';

/**
 * Somebody whom a run has let in, while the page and the database are still those of the user before. Until the run has
 * opened others, or ended, only that run may send something in his name.
 */
export class Newcomer {
  private static workplace: Workplace | null = null;
  private static lastUser = '';

  /** Whoever signs in again is no newcomer. */
  static enter(name: string): void {
    const { current } = Workplace;
    const fullName = `${current.config.code}/${name}`;
    if (fullName !== this.lastUser) {
      this.lastUser = fullName;
      this.workplace = current;
    }
  }

  static settle(workplace = Workplace.current): void {
    if (this.workplace === workplace) {
      this.workplace = null;
    }
  }

  static isStrangerTo(workplace: Workplace): boolean {
    return this.workplace !== null && this.workplace !== workplace;
  }
}
