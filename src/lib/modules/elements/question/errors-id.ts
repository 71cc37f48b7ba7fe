import type { AbstractControl } from '@angular/forms';

const ids = new WeakMap<AbstractControl, string>();
let count = 0;

/**
 * The id of the element that tells the errors of a control, by which its input refers to it. The ids
 * of pieces will not do, since the rows of a collection repeat them.
 */
export function getErrorsId(control: AbstractControl): string {
  let id = ids.get(control);
  if (!id) {
    id = `question-errors-${++count}`;
    ids.set(control, id);
  }
  return id;
}
