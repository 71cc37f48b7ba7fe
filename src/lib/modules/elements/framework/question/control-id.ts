import type { AbstractControl } from '@angular/forms';

const ids = new WeakMap<AbstractControl, string>();
let count = 0;

/** Tells a control from all others. The ids and keys of questions will not do: the rows of a collection repeat them. */
export function getControlId(control: AbstractControl): string {
  let id = ids.get(control);
  if (!id) {
    id = `question-${++count}`;
    ids.set(control, id);
  }
  return id;
}
