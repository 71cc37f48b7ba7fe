import { forEachChild, piecesIn } from '#lib/config-management/online/tree/pieces';
import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredPiece,
} from '#lib/documents/config-document';

export interface PiecePlace {
  piece: StoredPiece;
  /** None for pages and the global action list. */
  parent?: StoredPiece;
}

/** A whole configuration, or parts of one. */
export type Parts = ImpactedConfig | ProjectConfiguration;

/** An edit leaves most pages as they are, so each is searched once. */
const knownPlaces = new WeakMap<StoredPiece, Map<string | undefined, PiecePlace>>();

/** Where the piece of that id stands. */
export function findPlace(
  { pages = [], globalConfig }: Parts,
  id: string | undefined,
): PiecePlace | undefined {
  const roots = [...pages, ...piecesIn(globalConfig?.object.actionList)];
  const root = roots.find((each) => placesIn(each).has(id));
  return root && placesIn(root).get(id);
}

function placesIn(root: StoredPiece): ReadonlyMap<string | undefined, PiecePlace> {
  const known = knownPlaces.get(root);
  if (known) {
    return known;
  }
  const places = new Map<string | undefined, PiecePlace>();
  const add = (piece: StoredPiece, parent?: StoredPiece) => {
    if (piece.object.id && !places.has(piece.object.id)) {
      places.set(piece.object.id, { piece, parent });
    }
    forEachChild(piece, (child) => add(child, piece));
  };
  add(root);
  knownPlaces.set(root, places);
  return places;
}
