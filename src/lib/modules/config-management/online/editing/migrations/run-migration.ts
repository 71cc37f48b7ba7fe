import { collectPieces, forEachChild } from '#lib/config-management/online/tree/pieces';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { isReference } from '../copy-piece';
import { deriveId } from '../derive-id';
import { allRoots } from './change-pieces';
import type { Migration } from './change-pieces';

/** The migrated configuration. What a migration adds has the same ids whoever runs it, and whenever. */
export function runMigration(
  configuration: ProjectConfiguration,
  migrate: Migration,
): ProjectConfiguration {
  const migrated = structuredClone(configuration);
  const takenIds = findIds(migrated);
  migrate(migrated);
  const pieces = collectPieces(allRoots(migrated));
  const newIds = new Map<unknown, string>();
  const settleId = ({ class: name, object }: StoredPiece, ...place: (string | undefined)[]) => {
    if (takenIds.has(object.id)) {
      return;
    }
    let id = deriveId(name, ...place);
    while (takenIds.has(id)) {
      id = deriveId(name, id);
    }
    takenIds.add(id);
    newIds.set(object.id, id);
    object.id = id;
  };
  migrated.pages.forEach((page) => settleId(page, page.object.route));
  // Whatever holds a piece comes before it, and has its id by then.
  pieces.forEach((holder) =>
    forEachChild(holder, (piece, property) => settleId(piece, holder.object.id, property)),
  );
  for (const { object } of newIds.size > 0 ? pieces : []) {
    const references = Object.keys(object).filter((name) => isReference(name));
    references.forEach((name) => (object[name] = newIds.get(object[name]) ?? object[name]));
    if (object.inheritData?.origin) {
      object.inheritData.origin =
        newIds.get(object.inheritData.origin) ?? object.inheritData.origin;
    }
  }
  return migrated;
}

/** Also those of pieces in places where only the migration will find them. */
function findIds(configuration: ProjectConfiguration): Set<unknown> {
  const ids = new Set<unknown>();
  JSON.stringify(configuration, (name, value: unknown) => {
    if (name === 'id') {
      ids.add(value);
    }
    return value;
  });
  return ids;
}
