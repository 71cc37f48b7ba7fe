import { catchError, forkJoin, from, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { KindComponent } from '#lib/config-management/registries/kind-component';
import { StaticDecoder } from './static-decoder';

/**
 * Fetches the components of all kinds that the stored pieces name. Emits when they are there: in the
 * same turn if they have been all along. What can't be fetched says so in its place on the page.
 */
export function loadKinds(storedPieces: unknown): Observable<unknown> {
  const missing = findMissingComponents(findKinds(storedPieces));
  return missing.length === 0
    ? of(null)
    : forkJoin(
        missing.map((component) =>
          from(component.load()).pipe(
            map(() => null),
            catchError((error: unknown) => {
              console.error('A part of the page could not be fetched', error);
              return of(null);
            }),
          ),
        ),
      );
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

function findMissingComponents(kinds: ReadonlySet<string>): KindComponent[] {
  return StaticDecoder.elementDeclarations.flatMap((entry) =>
    entry && kinds.has(entry.name) && !entry.component.type ? entry.component : [],
  );
}
