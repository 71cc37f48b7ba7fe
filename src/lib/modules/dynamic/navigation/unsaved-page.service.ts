import { Injectable } from '@angular/core';
import type { Observable } from 'rxjs';
import type { UnsavedForms } from './unsaved-forms';

/** Asks the user before he leaves the page, or a part of the screen, in which something would be lost. */
@Injectable({ providedIn: 'root' })
export class UnsavedPageService {
  /** They come with the first form. */
  forms?: UnsavedForms;

  /**
   * Leaves these parts of the screen, or the page with all that belongs to it: at once, unless something
   * would be lost. Ends without a value when the user stays.
   */
  leave<Value>(leaveParts: () => Observable<Value>, parts?: Element[]): Observable<Value> {
    return this.forms ? this.forms.leave(leaveParts, parts) : leaveParts();
  }
}
