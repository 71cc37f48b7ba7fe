import type { Type } from '@angular/core';

/** The element kinds that only a phone has. */
export const OWN_ELEMENT_MODULES: Type<unknown>[] = [];
