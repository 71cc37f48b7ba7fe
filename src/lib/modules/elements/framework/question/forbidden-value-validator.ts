import type { ValidatorFn } from '@angular/forms';

/** Refuses one value, but not the same digits as another type. */
export function forbiddenValueValidator(forbiddenValue: unknown): ValidatorFn {
  return ({ value }) => (value === forbiddenValue ? { forbiddenValue: { value } } : null);
}
