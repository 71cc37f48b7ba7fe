import type { AbstractControl, FormArray, FormGroup } from '@angular/forms';

/** What the rows of lists held when their form opened. */
const storedRows = new WeakMap<AbstractControl, object>();

export function rememberStoredRow(row: AbstractControl, stored: object): void {
  storedRows.set(row, stored);
}

/**
 * What a form holds, as it is to be saved. A list is stored as a whole, so each of its rows keeps what it
 * has stored besides the answers that it shows.
 */
export function getFormValue({ controls, value }: FormGroup): Record<string, unknown> {
  const lists = Object.entries(controls).flatMap(([key, control]) =>
    isList(control) && control.enabled ? [[key, control.controls.map(getRow)]] : [],
  );
  return lists.length > 0 ? { ...value, ...Object.fromEntries(lists) } : value;
}

function getRow(row: AbstractControl): object {
  return { ...storedRows.get(row), ...row.value };
}

/** Asks the control itself: the class would bring the forms library into the first load. */
function isList(control: AbstractControl): control is FormArray {
  return Array.isArray((control as Partial<FormArray>).controls);
}
