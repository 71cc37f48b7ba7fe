/*
 * Builds the multi provider that adds an entry to ALL_ELEMENTS, after copying its canWait, false
 * when absent, onto the component.
 */
import type { Provider } from '@angular/core';
import { ALL_ELEMENTS } from './registries';
import type { ElementRegistryEntry } from './registries';

/** Registers an element kind. */
export function provideElement(entry: ElementRegistryEntry): Provider {
  entry.component.canWait = entry.canWait ?? false;
  return { provide: ALL_ELEMENTS, multi: true, useValue: entry };
}
