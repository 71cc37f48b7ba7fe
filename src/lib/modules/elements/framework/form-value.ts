import type { AbstractControl, FormArray, FormGroup } from '@angular/forms';

/** What the rows of lists held when their form opened. */
const storedRows = new WeakMap<AbstractControl, object>();

export function rememberStoredRow(row: AbstractControl, stored: object): void {
  storedRows.set(row, stored);
}

/** The lists whose questions are hidden. One whose rows ask nothing is off, too, but it is there. */
export const hiddenLists = new WeakSet<AbstractControl>();

/**
 * What a form holds, as it is to be saved. A list is stored as a whole, so each of its rows keeps what it
 * has stored besides the answers that it shows.
 */
export function getFormValue(form: FormGroup): Record<string, unknown> {
  const answers = getAnswers(form);
  const lists = Object.entries(form.controls).flatMap(([key, control]) =>
    isList(control) && !hiddenLists.has(control) ? [[key, control.controls.map(getRow)]] : [],
  );
  return lists.length > 0 ? { ...answers, ...Object.fromEntries(lists) } : answers;
}

/** Whether every question of the form is hidden. The forms library then calls it neither valid nor invalid. */
export function asksNothing({ controls }: FormGroup): boolean {
  return Object.values(controls).every(({ disabled }) => disabled);
}

/** One row of a list, as it is to be saved. */
export function getRow(row: FormGroup): object {
  return { ...storedRows.get(row), ...getAnswers(row) };
}

/** The value of a group in which all is hidden would hold all of it. */
function getAnswers(group: FormGroup): Record<string, unknown> {
  return asksNothing(group) ? {} : group.value;
}

/** Asks the control itself: the class would bring the forms library into the first load. */
export function isList(control: AbstractControl): control is FormArray<FormGroup> {
  return Array.isArray((control as Partial<FormArray>).controls);
}
