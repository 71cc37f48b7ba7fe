/** How often an element may come and go without anything that its user did. */
const MOST_ROUNDS = 10;
/** A form that changes later than this after the last round does so for another reason, in milliseconds. */
const LONGEST_ROUND = 1000;

let acts = 0;

/** Knows of each act from now on. Best called outside the zone, which would check the page for each. */
export function followActs(): void {
  for (const type of ['pointerdown', 'keydown', 'input']) {
    document.addEventListener(type, () => void acts++, { capture: true, passive: true });
  }
}

/**
 * The rounds of a condition that follows its form. What it shows or hides changes the form, which asks it
 * again: conditions that answer each other would never come to rest.
 */
export class ConditionRounds {
  private display: unknown;
  private rounds = 0;
  private lastActs = acts;
  private lastTime = 0;

  /** Called with the first answer to each question. */
  note(display: unknown): void {
    if (display === this.display) {
      return;
    }
    this.rounds = this.isSameCause() ? this.rounds + 1 : 1;
    this.display = display;
    this.lastActs = acts;
    this.lastTime = performance.now();
  }

  get areEndless(): boolean {
    return this.rounds >= MOST_ROUNDS && this.isSameCause();
  }

  private isSameCause(): boolean {
    return acts === this.lastActs && performance.now() - this.lastTime < LONGEST_ROUND;
  }
}
