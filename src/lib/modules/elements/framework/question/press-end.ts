import { fromEvent, merge, of, take } from 'rxjs';
import type { Observable } from 'rxjs';

const CAPTURE = { capture: true };
/** A drag takes the place of the rest of a press. */
const ENDS = ['mouseup', 'dragend'];

/** `:active` would not do: Firefox sets it only after the field that is left has lost its focus. */
let isPressed = false;
const noteStart = ({ button }: MouseEvent): void => void (isPressed = button === 0);
const noteEnd = (): void => void (isPressed = false);

/** Knows of each press from now on. Best called outside the zone, which would check the page for each. */
export function followPresses(): void {
  document.addEventListener('mousedown', noteStart, CAPTURE);
  ENDS.forEach((name) => document.addEventListener(name, noteEnd, CAPTURE));
}

/**
 * Emits as soon as nothing is pressed, and completes. What a question shows when its field is left would
 * move the pressed button from under the pointer. A finger is up by then, and only its mouse events follow.
 */
export function awaitPressEnd(): Observable<unknown> {
  const ends = ENDS.map((name) => fromEvent(document, name, CAPTURE));
  return isPressed ? merge(...ends).pipe(take(1)) : of(null);
}
