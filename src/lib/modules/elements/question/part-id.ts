import type { AbstractControl } from '@angular/forms';

const numbers = new WeakMap<AbstractControl, number>();
let lastNumber = 0;

/**
 * The id of a part of the question that the control belongs to, by which its input refers to it.
 * The ids of pieces will not do, since the rows of a collection repeat them.
 */
export function getPartId(control: AbstractControl, part: 'label' | 'errors'): string {
  let number = numbers.get(control);
  if (!number) {
    number = ++lastNumber;
    numbers.set(control, number);
  }
  return `question-${number}-${part}`;
}
