/*
 * Looks for a reason not to save a configuration by running four checks in turn, and words the
 * first one that finds something. Routes are checked on the pages as given, the rest on pieces
 * collected after the perimeter is inherited.
 */
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  findDuplicateIds,
  findDuplicateRoutes,
  findOriginInconsistencies,
  findSyncConfigErrors,
} from '#lib/config-management/online/tree/consistency-checks';
import { collectPieces } from '#lib/config-management/online/tree/pieces';

/** Why the configuration can't be saved, in words that name the pieces; nothing when it can. */
export function findInconsistency(configuration: ProjectConfiguration): string | null {
  const pieces = collectPieces(ConfigBrowserService.inheritPerimeter(configuration));
  // Wrapped in functions so that a check runs only when those before it found nothing.
  const tests: [text: string, find: () => (StoredPiece | string | undefined)[]][] = [
    ['duplicate ids', () => findDuplicateIds(pieces)],
    ['duplicate routes', () => findDuplicateRoutes(configuration.pages)],
    ['duplicate tales in sync', () => findSyncConfigErrors(pieces)],
    ['origin inconsistencies', () => findOriginInconsistencies(pieces)],
  ];
  for (const [text, find] of tests) {
    const found = find();
    if (found.length > 0) {
      // Names three at most: with five duplicates, the last two are left out.
      return `Cannot save config, ${text} (${found.slice(0, 3).map(nameOf).join(', ')})`;
    }
  }
  return null;
}

function nameOf(found: StoredPiece | string | undefined): string {
  return typeof found === 'object' ? (found.object.id ?? found.class) : (found ?? 'page');
}
