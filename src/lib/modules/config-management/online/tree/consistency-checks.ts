import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import { collectIds, getOrigin, isLostTarget, isOrigin, isPage, isStoredPiece } from './pieces';

// Each check answers what it found, and nothing when all is well.

/** The ids that several pieces have; when pieces have no id, those pieces instead. */
export function findDuplicateIds(pieces: readonly StoredPiece[]): StoredPiece[] | string[] {
  const piecesWithoutId = pieces.filter((piece) => !piece.object.id);
  if (piecesWithoutId.length > 0) {
    console.error('Undefined IDs !!!', piecesWithoutId);
    return piecesWithoutId;
  }
  const duplicates = findDuplicates(pieces.map((piece) => piece.object.id as string));
  if (duplicates.length > 0) {
    console.error('Duplicated IDs !!!', duplicates);
  }
  return duplicates;
}

/** The routes that several pages have. Pages without a route share a missing one. */
export function findDuplicateRoutes(pages: readonly StoredPage[]): (string | undefined)[] {
  const duplicates = findDuplicates<string | undefined>(pages.map((page) => page.object.route));
  if (duplicates.length > 0) {
    console.error('Duplicated routes !!!', duplicates);
  }
  return duplicates;
}

/** The synchronisations that list a table twice. */
export function findSyncConfigErrors(pieces: readonly StoredPiece[]): StoredPiece[] {
  return pieces.filter((piece) => {
    if (piece.class !== 'Synchronization') {
      return false;
    }
    const duplicates = findDuplicates(getTableNames(piece.object.tables));
    if (duplicates.length > 0) {
      console.error(`Duplicates tables in sync ${piece.object.id}`, duplicates);
    }
    return duplicates.length > 0;
  });
}

/** Older configurations hold the tables under their names, or as plain records. */
function getTableNames(tables: unknown): (string | undefined)[] {
  return Object.values((tables as object | undefined) ?? {}).map((table: object) => {
    const values = isStoredPiece(table) ? table.object : table;
    return (values as { name?: string }).name;
  });
}

/** The pieces that are both origin and target, or else those that follow a piece that is no origin. */
export function findOriginInconsistencies(pieces: readonly StoredPiece[]): StoredPiece[] {
  const originsAndTargets = pieces.filter((piece) => isOrigin(piece) && getOrigin(piece));
  if (originsAndTargets.length > 0) {
    console.error('some object are origin and target', originsAndTargets);
    return originsAndTargets;
  }
  const originIds = collectIds(pieces.filter(isOrigin));
  const lostTargets = pieces.filter((piece) => !isPage(piece) && isLostTarget(piece, originIds));
  if (lostTargets.length > 0) {
    console.error(
      'elements that inherit from an elt not defined as origin, or an unknow elt',
      lostTargets,
    );
  }
  return lostTargets;
}

/** The values that occur more than once, each once, in ascending order. */
function findDuplicates<Value extends string | undefined>(values: readonly Value[]): Value[] {
  const seen = new Set<Value>();
  const duplicates = new Set<Value>();
  for (const value of values) {
    (seen.has(value) ? duplicates : seen).add(value);
  }
  return [...duplicates].sort();
}
