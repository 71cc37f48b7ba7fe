import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { InheritUtils } from '#lib/config-forms/definitions/inherit-utils';
import { ConfigBrowserService } from './config-browser.service';
import type { InheritPerimeter, SearchRoots } from './config-browser.service';
import { findDuplicateIds } from './consistency-checks';
import { collectIds, collectPieces, getOrigin, isLostTarget, isOrigin, isPage } from './pieces';

// Repairs of a stored configuration, each in place.

/** Leaves each duplicated id to its first piece, and gives the others a new one. */
export function fixDuplications(configuration: InheritPerimeter): void {
  const pieces = collectPieces(ConfigBrowserService.inheritPerimeter(configuration));
  const duplicates = new Set<unknown>(findDuplicateIds(pieces));
  const kept = new Set<unknown>();
  for (const piece of pieces) {
    const { id } = piece.object;
    if (kept.has(id)) {
      piece.object.id = ComponentUtils.generatePieceId(piece.class);
    } else if (duplicates.has(id)) {
      kept.add(id);
    }
  }
}

/** Gives an empty inheritance record to every piece that has none, pages apart. */
export function fixNoInheritData(roots: SearchRoots): void {
  for (const piece of collectPieces(roots)) {
    if (!isPage(piece) && !piece.object.inheritData) {
      console.log('fix inheritData from ', piece);
      piece.object.inheritData = InheritUtils.initializeInheritData({});
    }
  }
}

/** Marks the pieces that others follow as origins, and frees those that follow themselves. */
export function fixOriginInconsistencies(roots: SearchRoots): void {
  const pieces = collectPieces(roots).filter((piece) => !isPage(piece));
  const originIds = collectIds(pieces.filter(isOrigin));
  const lostTargets = pieces.filter((piece) => isLostTarget(piece, originIds));
  // Of pieces with the same id the first counts.
  const piecesById = new Map(pieces.map((piece) => [piece.object.id, piece] as const).reverse());
  for (const target of lostTargets) {
    const origin = piecesById.get(getOrigin(target) as string);
    if (origin) {
      origin.object.inheritData ??= {};
      origin.object.inheritData.isOrigin = true;
    }
  }
  for (const { object } of pieces) {
    if (object.inheritData?.origin && object.inheritData.origin === object.id) {
      object.inheritData.origin = null;
    }
  }
}
