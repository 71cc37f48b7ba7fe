import { RETIRED_KINDS, StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';

const PAGE_CLASSES = ['PageBasic', 'PageScrollView'];

/** Hands on each piece right below a stored piece, with the property that holds it. */
export function forEachChild(
  { class: name, object }: StoredPiece,
  visit: (child: StoredPiece, property: string) => void,
): void {
  if (!StaticDecoder.knows(name)) {
    // A newer designer made it, and knows what it holds.
    return;
  }
  // Of the global settings only the action list takes part in inheritance.
  const properties =
    name === 'ProjectGlobalConfig'
      ? ['actionList']
      : PropertyManager.getConfigPiecePropertiesForClassWithExtension(
          StaticDecoder.getClassName(name),
        );
  for (const property of properties) {
    piecesIn(object[property]).forEach((child) => visit(child, property));
  }
}

/** The given pieces and all below them, each before those below it. */
export function collectPieces(roots: unknown, pieces: StoredPiece[] = []): StoredPiece[] {
  for (const piece of piecesIn(roots)) {
    pieces.push(piece);
    forEachChild(piece, (child) => collectPieces(child, pieces));
  }
  return pieces;
}

/** The piece with this id below another one, and all that hold it, from the inside out. */
export function findLineage(root: StoredPiece, id: string | undefined): StoredPiece[] {
  if (root.object.id === id) {
    return [root];
  }
  const lineages: StoredPiece[][] = [];
  forEachChild(root, (child) => lineages.push(findLineage(child, id)));
  const lineage = lineages.find(({ length }) => length > 0);
  return lineage ? [...lineage, root] : [];
}

/** A property holds one piece or a list, which may have empty places. */
export function piecesIn(value: unknown): StoredPiece[] {
  return Array.isArray(value) ? value.filter(isStoredPiece) : isStoredPiece(value) ? [value] : [];
}

export function collectIds(pieces: readonly StoredPiece[]): Set<string | undefined> {
  return new Set(pieces.map((piece) => piece.object.id));
}

/** Old documents hold other things too where a piece could stand. */
export function isStoredPiece(value: unknown): value is StoredPiece {
  const piece = value as Partial<StoredPiece> | null | undefined;
  return !!piece?.class && !!piece.object && !RETIRED_KINDS.includes(piece.class);
}

/** A copy of the piece that holds nothing but pieces where pieces stand. */
export function copyWithoutRetired<Piece extends StoredPiece>(piece: Piece): Piece {
  const copy = structuredClone(piece);
  collectPieces(copy).forEach((each) => removeFrom(each, isRetired));
  return copy;
}

/** Takes values out of the properties of a piece, and out of the lists there. */
export function removeFrom({ object }: StoredPiece, isUnwanted: (value: unknown) => boolean): void {
  for (const [property, value] of Object.entries(object)) {
    if (Array.isArray(value) && value.some(isUnwanted)) {
      object[property] = value.filter((each) => !isUnwanted(each));
    } else if (isUnwanted(value)) {
      object[property] = null;
    }
  }
}

function isRetired(value: unknown): boolean {
  return RETIRED_KINDS.includes((value as Partial<StoredPiece> | null)?.class ?? '');
}

export function isPage(piece: StoredPiece): boolean {
  return PAGE_CLASSES.includes(piece.class);
}

export function isOrigin(piece: StoredPiece): boolean {
  return !!piece.object.inheritData?.isOrigin;
}

/** The id of the piece that this one follows, if any. */
export function getOrigin(piece: StoredPiece | undefined): string | null | undefined {
  return piece?.object.inheritData?.origin;
}

export function isLostTarget(
  piece: StoredPiece,
  originIds: ReadonlySet<string | undefined>,
): boolean {
  const origin = getOrigin(piece);
  return !!origin && !originIds.has(origin);
}
