import { Subject, concatMap, endWith, filter, ignoreElements, merge, of, takeUntil } from 'rxjs';
import type { Observable } from 'rxjs';
import type { Context } from '#lib/config-forms/definitions/context';
import { ClosingQuestion } from '#lib/shared/utils/closing-question';

/** A form with answers that are lost when the part of the screen goes in which it stands. */
export interface UnsavedForm {
  readonly element: Element;
  /** Ends when nothing of it is being written any more: at once, as a rule. */
  settle(): Observable<unknown>;
  /** Whether the run began with all that is in the form, and takes care of it. */
  isTakenBy?(run: Context): boolean;
  /** Whether its user has entered nothing since the run began. */
  isOlderThan?(run: Context): boolean;
  /** Emits whether the user gives up what he typed, then ends. */
  ask(): Observable<boolean>;
}

/** The forms with unsaved answers on the screen. Each part of it asks for its own before it is left. */
export class UnsavedForms {
  private readonly forms = new Set<UnsavedForm>();
  private readonly closingQuestion = new ClosingQuestion();
  /** Whoever leaves takes the place of those who still wait. */
  private readonly departures = new Subject<void>();

  /** Has the form asked until it is withdrawn, or may be left. */
  add(form: UnsavedForm): void {
    this.forms.add(form);
    this.closingQuestion.isNeeded = true;
  }

  withdraw(form: UnsavedForm): void {
    this.forms.delete(form);
    this.closingQuestion.isNeeded = this.forms.size > 0;
  }

  /** Lets go without a question what the run has taken care of. What was entered since is another matter. */
  letGo(run: Context): void {
    this.forms.forEach((form) => form.isTakenBy?.(run) && this.withdraw(form));
  }

  /** Lets go what these parts of the screen held when the run began, whose user has asked to close them. */
  letGoIn(parts: Element[], run: Context): void {
    this.findIn(parts).forEach((form) => form.isOlderThan?.(run) && this.withdraw(form));
  }

  /** Gives up what was typed in these parts of the screen, or on the page with all that belongs to it. */
  forget(parts?: Element[]): void {
    this.findIn(parts).forEach((form) => this.withdraw(form));
  }

  /** Leaves them at once, unless something would be lost. Ends without a value when the user stays. */
  leave<Value>(leaveParts: () => Observable<Value>, parts?: Element[]): Observable<Value> {
    this.departures.next();
    const forms = this.findIn(parts);
    if (forms.length === 0) {
      return leaveParts();
    }
    return merge(...forms.map((form) => form.settle())).pipe(
      ignoreElements(),
      endWith(null),
      takeUntil(this.departures),
      // The run that has written may have closed them itself.
      filter(() => forms.every(({ element }) => element.isConnected)),
      concatMap(() => this.findIn(parts)[0]?.ask() ?? of(true)),
      filter(Boolean),
      concatMap(() => {
        this.forget(parts);
        return leaveParts();
      }),
    );
  }

  private findIn(parts?: Element[]): UnsavedForm[] {
    return [...this.forms].filter(({ element }) =>
      // The drawer of a phone goes with its page.
      parts ? parts.some((part) => part.contains(element)) : !element.closest('app-overlay'),
    );
  }
}
