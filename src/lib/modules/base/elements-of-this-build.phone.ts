import type { Type } from '@angular/core';

/** The element kinds that only a phone has. */
export const ELEMENTS_OF_THIS_BUILD: Type<unknown>[] = [];
