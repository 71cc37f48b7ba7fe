import { Injectable } from '@angular/core';
import { FormArray } from '@angular/forms';
import type { AbstractControl, FormGroup } from '@angular/forms';

/** The host of a question. */
interface QuestionHost {
  readonly questionForm?: AbstractControl | null;
}

/**
 * Keeps the controls of questions on while the questions are on the screen: a control that is off
 * counts neither for the value of its form nor for its validity.
 */
@Injectable({ providedIn: 'root' })
export class QuestionSwitchService {
  private readonly shownHosts = new Set<QuestionHost>();
  private readonly changedControls = new Set<AbstractControl>();

  /** Switches the control on once the screen shows the question. */
  show(host: QuestionHost): void {
    this.shownHosts.add(host);
    this.followSoon(host.questionForm);
  }

  hide(host: QuestionHost): void {
    this.shownHosts.delete(host);
    host.questionForm?.disable({ onlySelf: true });
    this.followSoon(host.questionForm);
  }

  /** A question that leaves with its container keeps what it held. */
  remove(host: QuestionHost): void {
    this.shownHosts.delete(host);
  }

  /** A form tells its value to all who listen, so it hears of many questions at once. */
  private followSoon(control: AbstractControl | null | undefined): void {
    if (!control) {
      return;
    }
    if (this.changedControls.size === 0) {
      void Promise.resolve().then(() => this.follow());
    }
    this.changedControls.add(control);
  }

  private follow(): void {
    const shownControls = new Set([...this.shownHosts].map(({ questionForm }) => questionForm));
    const parents = new Set<FormGroup | FormArray>();
    for (const control of this.changedControls) {
      if (control.disabled && shownControls.has(control) && !hasRows(control)) {
        control.enable({ onlySelf: true });
      }
      if (control.parent) {
        parents.add(control.parent);
      }
    }
    this.changedControls.clear();
    for (const parent of parents) {
      if (parent.parent instanceof FormArray) {
        // In a new row all controls are on, and nobody hides a question that never showed.
        Object.values(parent.controls)
          .filter((control) => control.enabled && !shownControls.has(control))
          .forEach((control) => control.disable({ onlySelf: true }));
      }
      parent.updateValueAndValidity();
    }
  }
}

/** The questions in the rows of a collection switch their own controls. */
function hasRows(control: AbstractControl): boolean {
  return control instanceof FormArray && control.length > 0;
}
