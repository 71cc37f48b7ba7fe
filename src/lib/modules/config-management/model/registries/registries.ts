import { InjectionToken } from '@angular/core';
import type {
  ActionRegistryEntry,
  ConfigHelperRegistryEntry,
  ElementRegistryEntry,
  PageRegistryEntry,
} from './registry-entry';

export type {
  ActionRegistryEntry,
  ConfigHelperRegistryEntry,
  ElementRegistryEntry,
  PageRegistryEntry,
} from './registry-entry';

// The module of a kind provides its entry with `multi: true`. The lists keep the order of the modules.

/** Blocks and questions. */
export const ALL_ELEMENTS = new InjectionToken<ElementRegistryEntry[]>('ALL_ELEMENTS');

export const ALL_ACTIONS = new InjectionToken<ActionRegistryEntry[]>('ALL_ACTIONS');

/** Pieces nested in elements and actions. */
export const ALL_CONFIG_HELPER = new InjectionToken<ConfigHelperRegistryEntry[]>(
  'ALL_CONFIG_HELPER',
);

export const ALL_PAGES = new InjectionToken<PageRegistryEntry[]>('ALL_PAGES');
