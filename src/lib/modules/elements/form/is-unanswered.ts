import type { FormGroup } from '@angular/forms';
import type { EntryData } from '#lib/config-forms/definitions/context';
import { getFormValue } from '#lib/elements/framework/form-value';

/** Whether a form has questions, and neither its user nor anybody else has given an answer since it opened. */
export function isUnanswered(form: FormGroup, { formData, barcodeData }: EntryData = {}): boolean {
  const isBrought = !!(formData?.inProgressFormValue ?? barcodeData);
  const isTouched = form.dirty || isBrought;
  return Object.keys(form.controls).length > 0 && (!isTouched || isBlank(getFormValue(form)));
}

/** Rows of a list may be there without an answer. */
function isBlank(answer: unknown): boolean {
  return typeof answer === 'object' && answer !== null
    ? Object.values(answer).every(isBlank)
    : answer === undefined || answer === null || answer === '';
}
