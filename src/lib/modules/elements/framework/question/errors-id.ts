import type { AbstractControl } from '@angular/forms';
import { getControlId } from './control-id';

/** The id of the element that tells the errors of a control, by which its input refers to it. */
export function getErrorsId(control: AbstractControl): string {
  return `${getControlId(control)}-errors`;
}
