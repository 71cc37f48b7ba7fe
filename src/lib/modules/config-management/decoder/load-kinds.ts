import { catchError, forkJoin, from, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import type { ClassOnDemand } from '#lib/config-management/registries/class-on-demand';
import { StaticDecoder } from './static-decoder';

/**
 * Fetches what the kinds that the stored pieces name need, such as their components. Emits when it is
 * there: in the same turn if it has been all along. A component that can't be fetched says so in its place
 * on the page.
 */
export function loadKinds(storedPieces: unknown): Observable<unknown> {
  const missing = findMissingClasses(findKinds(storedPieces));
  return missing.length === 0
    ? of(null)
    : forkJoin(
        missing.map((each) =>
          from(each.load()).pipe(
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

function findMissingClasses(kinds: ReadonlySet<string>): ClassOnDemand<unknown>[] {
  const { elementDeclarations, actionDeclarations } = StaticDecoder;
  return [
    ...elementDeclarations.flatMap((entry) =>
      entry && kinds.has(entry.name) ? entry.component : [],
    ),
    ...actionDeclarations.flatMap((entry) =>
      entry?.onDemand && kinds.has(entry.name) ? entry.onDemand : [],
    ),
  ].filter(({ type }) => !type);
}
