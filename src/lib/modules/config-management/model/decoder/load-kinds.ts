import { forkJoin, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ClassOnDemand } from '#lib/config-management/model/registries/class-on-demand';
import { StaticDecoder } from './static-decoder';

/**
 * Fetches the components of all kinds that the stored pieces name. Emits when they are there: in the
 * same turn if they have been all along. What can't be fetched says so in its place on the page. Nobody
 * waits here for what the actions run with.
 */
export function loadKinds(storedPieces: unknown): Observable<unknown> {
  const kinds = findKinds(storedPieces);
  for (const entry of StaticDecoder.actionDeclarations) {
    if (entry?.onDemand && kinds.has(entry.name)) {
      void fetchClass(entry.onDemand);
    }
  }
  return loadElements(kinds);
}

/** The same for elements alone: nobody presses what is not there yet. */
export function loadElements(kinds: ReadonlySet<string>): Observable<unknown> {
  const missing = StaticDecoder.elementDeclarations.flatMap((entry) =>
    entry && kinds.has(entry.name) && !entry.component.type ? entry.component : [],
  );
  return missing.length === 0 ? of(null) : forkJoin(missing.map(fetchClass));
}

/** The registry names of all pieces in the stored ones. */
export function findKinds(storedPieces: unknown, found = new Set<string>()): Set<string> {
  if (typeof storedPieces === 'object' && storedPieces !== null) {
    const { class: kind } = storedPieces as { class?: unknown };
    if (typeof kind === 'string') {
      found.add(kind);
    }
    Object.values(storedPieces).forEach((value) => findKinds(value, found));
  }
  return found;
}

async function fetchClass(onDemand: ClassOnDemand<unknown>): Promise<void> {
  try {
    await onDemand.load();
  } catch (error) {
    console.error('A part of the page could not be fetched', error);
  }
}
