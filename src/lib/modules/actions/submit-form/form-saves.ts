import { BehaviorSubject, EMPTY, Subject, concat, defer, finalize, takeUntil, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import type { FormData } from '#lib/config-forms/definitions/context';
import { TIMERS } from '#lib/shared/timers';

/**
 * The saves of one form, by presses and by itself: one at a time and in order, so that each begins with what
 * the one before it has left.
 */
export class FormSaves {
  private static readonly ofRecords = new WeakMap<FormData, FormSaves>();

  /** Whether one of them is being written. */
  readonly isWriting = new BehaviorSubject(false);
  /** Ends with the last one. */
  private last: Observable<never> = EMPTY;

  /** Of the form from which the record comes. */
  static find(formData: FormData): FormSaves | undefined {
    return FormSaves.ofRecords.get(formData);
  }

  /** Takes part in the saves of this form. */
  include(formData: FormData): void {
    FormSaves.ofRecords.set(formData, this);
  }

  /** Begins in the same turn when nothing else of the form is being saved. */
  inOrder<Saved>(save: Observable<Saved>): Observable<Saved> {
    return defer(() => {
      const before = this.last;
      const end = new Subject<never>();
      this.last = end;
      let hasBegun = false;
      const begin = defer(() => {
        hasBegun = true;
        this.isWriting.next(true);
        return save;
      });
      // One that never ends must not keep the form from being saved.
      return concat(before.pipe(takeUntil(timer(TIMERS.longestSave))), begin).pipe(
        finalize(() => {
          if (hasBegun) {
            this.isWriting.next(false);
            end.complete();
          } else {
            before.subscribe(end);
          }
        }),
      );
    });
  }
}
