import type { AbstractControl } from '@angular/forms';
import { awaitPressEnd } from './press-end';

/** Lets a question tell its errors, now that the user has left its field. */
export function touchWhenLeft(control: AbstractControl): void {
  // Whatever was pressed acts first.
  awaitPressEnd().subscribe(() => setTimeout(() => control.markAsTouched()));
}
