import { Injectable } from '@angular/core';

const IGNORE_TIME = 200;

/** Keeps a tap on a button from also firing the row around it. */
@Injectable({ providedIn: 'root' })
export class AvoidTapOnParentService {
  private ignoring = false;
  private timer?: ReturnType<typeof setTimeout>;

  /** Whether a row leaves the present tap alone. */
  get ignoreTap(): boolean {
    return this.ignoring;
  }

  /** The button's tap reaches the row right after, so rows ignore taps for a moment. */
  temporarilyIgnoreTap(): void {
    this.ignoring = true;
    // An earlier timer goes on: taps in quick succession must not block the row for longer.
    this.timer = setTimeout(() => (this.ignoring = false), IGNORE_TIME);
  }

  removeIgnoreTap(): void {
    if (this.timer !== undefined) {
      this.ignoring = false;
      clearTimeout(this.timer);
    }
  }
}
