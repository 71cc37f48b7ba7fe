import { forEachChild, piecesIn } from '#lib/config-management/tree/pieces';
import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredPiece,
} from '#lib/documents/config-document';

interface PiecePlace {
  piece: StoredPiece;
  /** None for pages and the global action list. */
  parent?: StoredPiece;
}

/** A whole configuration, or parts of one. */
export type Parts = ImpactedConfig | ProjectConfiguration;

const known = new WeakMap<Parts, Map<string, PiecePlace>>();

/** Where pieces stand, by their ids. The parts must not change afterwards. */
export function placesIn(parts: Parts): ReadonlyMap<string, PiecePlace> {
  const places = known.get(parts) ?? new Map<string, PiecePlace>();
  const add = (piece: StoredPiece, parent?: StoredPiece) => {
    places.set(piece.object.id ?? '', { piece, parent });
    forEachChild(piece, (child) => add(child, piece));
  };
  if (!known.has(parts)) {
    known.set(parts, places);
    parts.pages?.forEach((page) => add(page));
    piecesIn(parts.globalConfig?.object.actionList).forEach((actions) => add(actions));
  }
  return places;
}
