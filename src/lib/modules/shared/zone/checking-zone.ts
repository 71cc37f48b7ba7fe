import {
  EventEmitter,
  Injectable,
  NgZone,
  makeEnvironmentProviders,
  provideZoneChangeDetection,
} from '@angular/core';
import type { EnvironmentProviders, OnDestroy } from '@angular/core';
import type { TaskZone } from './follow-tasks';

/** After as many turns in which nothing of the zone ran, all that could go on at once is done. */
const QUIET_TURNS = 4;

type Callback<Outcome> = (...parameters: never[]) => Outcome;

/** Has Angular check the page once after each piece of work of the application, however that was started. */
@Injectable()
export class CheckingZone implements NgZone, TaskZone, OnDestroy {
  readonly onUnstable = new EventEmitter<unknown>();
  /** Here Angular checks the page. */
  readonly onMicrotaskEmpty = new EventEmitter<unknown>();
  readonly onStable = new EventEmitter<unknown>();
  readonly onError = new EventEmitter<unknown>();
  readonly hasPendingMacrotasks = false;
  hasPendingMicrotasks = false;
  isStable = true;
  /** How many calls of this zone stand within each other. */
  private depth = 0;
  private hasWorked = false;
  private quietTurns = 0;

  constructor() {
    this.runOutsideAngular(() => addEventListener('unhandledrejection', this.tellRejection));
  }

  ngOnDestroy(): void {
    removeEventListener('unhandledrejection', this.tellRejection);
  }

  run<Outcome>(callback: Callback<Outcome>, target?: unknown, parameters: unknown[] = []): Outcome {
    const outerZone = globalThis.taskZone;
    globalThis.taskZone = this;
    this.hasWorked ||= this.depth === 0;
    this.depth++;
    try {
      if (this.isStable) {
        this.isStable = false;
        this.onUnstable.emit(null);
      }
      return callback.apply(target, parameters as never[]);
    } finally {
      this.depth--;
      globalThis.taskZone = outerZone;
      this.checkWhenDone();
    }
  }

  runTask<Outcome>(callback: Callback<Outcome>, target?: unknown, parameters?: unknown[]): Outcome {
    return this.run(callback, target, parameters);
  }

  runGuarded<Outcome>(
    callback: Callback<Outcome>,
    target?: unknown,
    parameters: unknown[] = [],
  ): Outcome {
    return this.run(() => {
      try {
        return callback.apply(target, parameters as never[]);
      } catch (error) {
        this.tell(error);
        return undefined as Outcome;
      }
    });
  }

  runOutsideAngular<Outcome>(callback: Callback<Outcome>): Outcome {
    const outerZone = globalThis.taskZone;
    globalThis.taskZone = null;
    try {
      return callback();
    } finally {
      globalThis.taskZone = outerZone;
    }
  }

  expectMore(): void {
    this.quietTurns = 0;
    if (!this.hasPendingMicrotasks) {
      this.hasPendingMicrotasks = true;
      this.awaitQuiet();
    }
  }

  private readonly awaitQuiet = (): void => {
    if (this.quietTurns++ < QUIET_TURNS) {
      this.runOutsideAngular(() => queueMicrotask(this.awaitQuiet));
    } else {
      this.hasPendingMicrotasks = false;
      this.checkWhenDone();
    }
  };

  private checkWhenDone(): void {
    if (this.depth > 0 || this.hasPendingMicrotasks || this.isStable) {
      return;
    }
    // A check that merely begins to wait for something needs no other check.
    if (this.hasWorked) {
      this.hasWorked = false;
      this.depth++;
      this.onMicrotaskEmpty.emit(null);
      this.depth--;
    }
    if (!this.hasPendingMicrotasks) {
      this.isStable = true;
      this.runOutsideAngular(() => this.onStable.emit(null));
    }
  }

  private readonly tellRejection = (event: PromiseRejectionEvent): void => {
    // Who is told throws the error again, so that it stands in the console once.
    event.preventDefault();
    this.tell(event.reason);
  };

  private tell(error: unknown): void {
    this.runOutsideAngular(() => this.onError.emit(error));
  }
}

// Angular makes sure of it at times.
NgZone.isInAngularZone = () => Boolean(globalThis.taskZone);

export function provideChecks(): EnvironmentProviders {
  return makeEnvironmentProviders([
    provideZoneChangeDetection(),
    { provide: NgZone, useClass: CheckingZone },
  ]);
}
