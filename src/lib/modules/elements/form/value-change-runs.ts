import {
  BehaviorSubject,
  Subject,
  exhaustMap,
  filter,
  finalize,
  fromEvent,
  merge,
  switchMap,
  take,
  takeUntil,
  tap,
  timer,
} from 'rxjs';
import type { Observable, Subscription } from 'rxjs';
import { TIMERS } from '#lib/shared/timers';

/**
 * When a form acts on changes of value: its whole list of actions runs after each pause, one run at a time.
 * Answers don't wait for that: while a run goes on, or somebody types without a pause, they are saved alone.
 */
export class ValueChangeRuns {
  private readonly openRuns = new BehaviorSubject(0);
  private readonly begun = new Subject<void>();
  /** How many runs have to end before the list may run. */
  private runningCount = 0;
  /** Whether the list has to run as soon as they have. */
  private isDue = false;
  /** Whether values have changed since the list ran last, and since they were saved last. */
  private hasChanges = false;
  private hasUnsaved = false;

  /** Both run actions, and never fail. A form that doesn't save by itself has only the list. */
  constructor(
    private readonly runList: () => Observable<unknown>,
    private readonly save: () => Observable<unknown>,
  ) {}

  /** Ends when nothing runs any more. */
  get end(): Observable<unknown> {
    return this.openRuns.pipe(
      filter((count) => count === 0),
      take(1),
    );
  }

  follow(changes: Observable<unknown>, rest: number): Subscription {
    // A phone may end an application that is out of sight at any time.
    const outOfSight = fromEvent(document, 'visibilitychange').pipe(filter(() => document.hidden));
    const pauses = changes.pipe(
      tap(() => this.noteChange()),
      switchMap(() => merge(timer(rest), outOfSight)),
    );
    const longTyping = changes.pipe(
      exhaustMap(() => timer(TIMERS.longestTyping).pipe(takeUntil(this.begun))),
    );
    const subscription = pauses.subscribe(() => this.runNow());
    subscription.add(longTyping.subscribe(() => this.saveNow()));
    return subscription;
  }

  noteChange(): void {
    this.hasChanges = true;
    this.hasUnsaved = true;
  }

  /** Does not wait for a pause. */
  runNow(): void {
    if (!this.hasChanges) {
      return;
    }
    this.isDue = this.runningCount > 0;
    if (this.isDue) {
      this.saveNow();
      return;
    }
    this.hasChanges = false;
    this.runningCount++;
    this.begin(this.runList(), () => this.noteEnd());
  }

  /** The list waits for this run, too: both may exchange documents, which is refused while another one does. */
  waitFor(end: Observable<never>): void {
    this.runningCount++;
    end.pipe(finalize(() => this.noteEnd())).subscribe();
  }

  private noteEnd(): void {
    this.runningCount--;
    if (this.isDue) {
      this.runNow();
    }
  }

  private saveNow(): void {
    if (this.hasUnsaved) {
      this.begin(this.save());
    }
  }

  private begin(run: Observable<unknown>, atEnd = (): void => undefined): void {
    this.hasUnsaved = false;
    this.begun.next();
    this.openRuns.next(this.openRuns.value + 1);
    run
      .pipe(
        finalize(() => {
          atEnd();
          this.openRuns.next(this.openRuns.value - 1);
        }),
      )
      .subscribe();
  }
}
