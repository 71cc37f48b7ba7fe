import { findInconsistency } from '#lib/config-management/online/consistency-gate';
import {
  fixDuplications,
  fixOriginInconsistencies,
} from '#lib/config-management/online/tree/consistency-fixes';
import { findOriginInconsistencies } from '#lib/config-management/online/tree/consistency-checks';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import { free } from './inheritance';
import { allRoots } from './migrations/change-pieces';
import { runMigration } from './migrations/run-migration';
import { nameGlobalActions } from './name-actions';

/**
 * What a branch holds, in a form that can be saved again, the same for everybody. A server that refuses no
 * push may hold a page under two names, or a piece without its origin.
 */
export function mendVersion(configuration: ProjectConfiguration): ProjectConfiguration {
  const named = nameGlobalActions(configuration);
  // Others may follow a piece by the id that it gets here.
  return findInconsistency(named) ? mendOrigins(runMigration(named, fixDuplications)) : named;
}

/** What others follow is an origin. Whatever still follows nothing that could be one keeps its values. */
export function mendOrigins(configuration: ProjectConfiguration): ProjectConfiguration {
  return runMigration(configuration, settleOrigins);
}

function settleOrigins(configuration: ProjectConfiguration): void {
  const roots = allRoots(configuration);
  fixOriginInconsistencies(roots);
  findOriginInconsistencies(collectPieces(roots)).forEach(free);
  findOriginInconsistencies(collectPieces(roots)).forEach(free);
}
