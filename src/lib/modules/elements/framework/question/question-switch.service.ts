import { Injectable } from '@angular/core';
import { FormArray } from '@angular/forms';
import type { AbstractControl, FormGroup, ValidatorFn } from '@angular/forms';
import { hiddenLists } from '#lib/elements/framework/form-value';

/** The host of a question. */
interface QuestionHost {
  readonly element?: HTMLElement;
  readonly questionForm?: AbstractControl | null;
}

/**
 * Keeps the controls of questions on while the questions are shown: a control that is off counts
 * neither for the value of its form nor for its validity.
 */
@Injectable({ providedIn: 'root' })
export class QuestionSwitchService {
  private readonly shownHosts = new Set<QuestionHost>();
  private readonly switchedControls = new Set<AbstractControl>();
  private readonly leftControls = new Set<AbstractControl>();

  show(host: QuestionHost): void {
    this.shownHosts.add(host);
    if (host.questionForm) {
      hiddenLists.delete(host.questionForm);
      switchOn(host.questionForm);
      this.updateFormSoon(host.questionForm);
    }
  }

  hide(host: QuestionHost): void {
    this.shownHosts.delete(host);
    if (host.questionForm) {
      hiddenLists.add(host.questionForm);
      host.questionForm.disable({ onlySelf: true });
      this.updateFormSoon(host.questionForm);
    }
  }

  /**
   * A question that leaves with its container keeps its control on, and so its value in the form. Until
   * it is back, nothing is asked of that value.
   */
  remove(host: QuestionHost): void {
    this.shownHosts.delete(host);
    if (host.questionForm) {
      this.updateFormsSoon();
      this.leftControls.add(host.questionForm);
    }
  }

  /** The element of the first question on the screen whose answer keeps the form from being valid. */
  findFirstInvalid(form: AbstractControl): HTMLElement | undefined {
    return this.findShown(form, ({ errors }) => !!errors).sort((a, b) =>
      isBefore(a, b) ? -1 : 1,
    )[0];
  }

  /** The elements of the questions on the screen that belong to the form. */
  findShown(form: AbstractControl, isWanted = (_control: AbstractControl) => true): HTMLElement[] {
    return [...this.shownHosts]
      .filter(({ questionForm }) => questionForm?.root === form && isWanted(questionForm))
      .flatMap(({ element }) => element ?? []);
  }

  /** A form tells its value to all who listen, so it takes in many questions at once. */
  private updateFormSoon(control: AbstractControl): void {
    this.updateFormsSoon();
    this.switchedControls.add(control);
  }

  private updateFormsSoon(): void {
    if (this.switchedControls.size + this.leftControls.size === 0) {
      void Promise.resolve().then(() => this.updateForms());
    }
  }

  /** Changes no value, so nobody needs to hear of it. */
  private restLeftControls(shownControls: Set<unknown>): void {
    const resting = [...this.leftControls].filter((control) => !shownControls.has(control));
    this.leftControls.clear();
    resting.forEach(restChecks);
    for (const group of new Set(resting.map(({ parent }) => parent))) {
      group?.updateValueAndValidity({ emitEvent: false });
    }
  }

  private updateForms(): void {
    const shownControls = new Set([...this.shownHosts].map(({ questionForm }) => questionForm));
    this.restLeftControls(shownControls);
    const groups = new Set<FormGroup | FormArray>();
    for (const control of this.switchedControls) {
      // Two questions may share a control and take turns.
      if (shownControls.has(control)) {
        hiddenLists.delete(control);
        switchOn(control);
        if (control instanceof FormArray) {
          // One that is back before the screen was checked has kept the questions of its rows.
          const answers = [...shownControls].filter((shown) => shown?.parent?.parent === control);
          answers.forEach((answer) => answer?.disabled && this.switchedControls.add(answer));
        }
      }
      if (control.parent) {
        groups.add(control.parent);
      }
    }
    this.switchedControls.clear();
    for (const group of groups) {
      if (group.parent instanceof FormArray) {
        switchOffOthers(group, shownControls);
      }
      group.updateValueAndValidity();
    }
  }
}

/** The checks of the controls whose questions have left, or were never there. */
const restingChecks = new WeakMap<AbstractControl, ValidatorFn | ValidatorFn[] | null>();

/** A control that is on from the start, as those of lists are, asks for nothing before it is shown. */
export function checkWhenShown<Control extends AbstractControl>(
  control: Control,
  checks: ValidatorFn[],
): Control {
  restingChecks.set(control, checks);
  return control;
}

function restChecks(control: AbstractControl): void {
  if (!restingChecks.has(control)) {
    restingChecks.set(control, control.validator);
    control.clearValidators();
    control.updateValueAndValidity({ onlySelf: true, emitEvent: false });
  }
}

function wakeChecks(control: AbstractControl): void {
  const checks = restingChecks.get(control);
  if (restingChecks.delete(control)) {
    control.setValidators(checks ?? null);
    control.updateValueAndValidity({ onlySelf: true, emitEvent: false });
  }
}

/** The rows of a collection are switched by their own questions, some of which may be hidden. */
function switchOn(control: AbstractControl): void {
  wakeChecks(control);
  const hasRows = control instanceof FormArray && control.length > 0;
  if (control.disabled && !hasRows) {
    control.enable({ onlySelf: true });
  }
}

/** In a new row all controls are on, even those of questions that are hidden from the start. */
function switchOffOthers(row: FormGroup | FormArray, shownControls: Set<unknown>): void {
  for (const control of Object.values(row.controls)) {
    if (control.enabled && !shownControls.has(control)) {
      control.disable({ onlySelf: true });
    }
  }
}

function isBefore(element: Node, other: Node): boolean {
  return (element.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING) > 0;
}
