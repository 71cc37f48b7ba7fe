import type { FormGroup } from '@angular/forms';

/** Why a form could not open. Its buttons are there, and tell whoever presses them. */
export const openingFailures = new WeakMap<FormGroup, unknown>();
