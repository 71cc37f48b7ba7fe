import { InjectionToken } from '@angular/core';
import type { TemplateRef } from '@angular/core';

/**
 * Templates that hold one element and nothing else, by the component of its kind. They make it in two
 * thirds of the time that `createComponent` takes, which starts from nothing each time.
 */
export const ELEMENT_TEMPLATES = new InjectionToken<ReadonlyMap<unknown, TemplateRef<unknown>>>(
  'ELEMENT_TEMPLATES',
  { providedIn: 'root', factory: () => new Map() },
);
