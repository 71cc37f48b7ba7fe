interface Timer {
  id: string;
  initialStart: number;
  lastStart: number;
  lastStop?: number;
  totalDuration: number;
}

/**
 * Named stopwatches that print what they measured. All times are in milliseconds. Nothing calls them yet.
 */
export class PerformanceService {
  private static readonly timers = new Map<string, Timer>();

  static launch(id: string): void {
    const now = this.getTime();
    this.timers.set(id, { id, initialStart: now, lastStart: now, totalDuration: 0 });
  }

  static multipleLauch(ids: readonly string[]): void {
    ids.forEach((id) => this.launch(id));
  }

  static stop(id: string): void {
    const timer = this.getTimer(id);
    timer.lastStop = this.getTime();
    timer.totalDuration += timer.lastStop - timer.lastStart;
  }

  static multipleStop(ids: readonly string[]): void {
    ids.forEach((id) => this.stop(id));
  }

  /** Goes on measuring: the time so far stays in the total. */
  static lauchOrRestart(id: string): void {
    if (!this.timers.has(id)) {
      this.launch(id);
    }
    this.getTimer(id).lastStart = this.getTime();
  }

  static multipleLauchOrRestart(ids: readonly string[]): void {
    ids.forEach((id) => this.lauchOrRestart(id));
  }

  /** Prints the total of a stopped timer, and removes the timer unless it is to be kept. */
  static displayResult(id: string, keep = false): void {
    const { lastStop, totalDuration } = this.getTimer(id);
    if (lastStop === undefined) {
      throw new Error(`timer with id ${id} is not stoped`);
    }
    console.log(`*** Timer ${id}, duration: ${totalDuration / 1000} s`);
    if (!keep) {
      this.timers.delete(id);
    }
  }

  static multipleDisplayResult(ids: readonly string[]): void {
    ids.forEach((id) => this.displayResult(id));
  }

  static stopAndDisplayResult(id: string, keep = false): void {
    this.stop(id);
    this.displayResult(id, keep);
  }

  static multipleStopAndDisplayResult(ids: readonly string[]): void {
    ids.forEach((id) => this.stopAndDisplayResult(id));
  }

  /** Prints the time since the latest start alone, and keeps the timer. */
  static displayResultAndContinue(id: string): void {
    const timer = this.getTimer(id);
    timer.lastStop = this.getTime();
    timer.totalDuration = timer.lastStop - timer.lastStart;
    this.displayResult(id, true);
  }

  static getTime(): number {
    return Date.now();
  }

  static checkExist(id: string): void {
    this.getTimer(id);
  }

  private static getTimer(id: string): Timer {
    const timer = this.timers.get(id);
    if (!timer) {
      throw new Error(`timer with id ${id} does not exist`);
    }
    return timer;
  }
}
