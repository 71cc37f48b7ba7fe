import type { AbstractControl } from '@angular/forms';
import { fromEvent, merge, of, take } from 'rxjs';
import type { Observable } from 'rxjs';

/**
 * Lets a question tell its errors, now that the user has left its field. An error that showed during a
 * press would move the pressed button from under the pointer.
 */
export function touchWhenLeft(control: AbstractControl): void {
  // A touch screen moves the focus when the finger is up already, and only the mouse events follow.
  const ends = ['pointerup', 'mouseup'].map((name) => fromEvent(document, name, { capture: true }));
  const end: Observable<unknown> = document.querySelector(':active') ? merge(...ends) : of(null);
  end.pipe(take(1)).subscribe(() => setTimeout(() => control.markAsTouched()));
}
