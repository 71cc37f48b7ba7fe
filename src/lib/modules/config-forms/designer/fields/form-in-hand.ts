import type { Observable } from 'rxjs';

/** The form around a field that saves what is edited in it at once. */
export abstract class FormInHand {
  /** Emits whether everything is stored. */
  abstract save(): Observable<boolean>;

  /** Saves the piece, together with the project's style classes. */
  abstract saveWithStyles(): void;
}
