import type { Provider } from '@angular/core';
import { ALL_ACTIONS, ALL_CONFIG_HELPER } from './registries';
import type { ActionRegistryEntry, ConfigHelperRegistryEntry } from './registries';

/** Registers an action kind. Its registry name is also its class name. */
export function provideAction(
  name: string,
  action: ActionRegistryEntry['action'],
  onDemand?: ActionRegistryEntry['onDemand'],
): Provider {
  const entry: ActionRegistryEntry = { name, className: name, action, onDemand };
  return { provide: ALL_ACTIONS, multi: true, useValue: entry };
}

/** Registers a kind of piece that is part of others. Its registry name is also its class name. */
export function provideConfigHelper(
  name: string,
  definition: ConfigHelperRegistryEntry['definition'],
): Provider {
  const entry: ConfigHelperRegistryEntry = { name, className: name, definition };
  return { provide: ALL_CONFIG_HELPER, multi: true, useValue: entry };
}
