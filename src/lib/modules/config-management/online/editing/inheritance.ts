import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { collectPieces, getOrigin, isOrigin } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import type { ConfigurationDraft } from './configuration-draft';
import { copyPiece } from './copy-piece';
import type { CreateId } from './copy-piece';

/** A copy that follows the piece, and each piece of it the one at the same place, in all that can be inherited. */
export function copyAsTarget<Piece extends StoredPiece>(origin: Piece, createId?: CreateId): Piece {
  const copy = copyPiece(origin, createId);
  const originPieces = collectPieces(origin);
  collectPieces(copy).forEach((piece, index) => {
    const fields = Object.fromEntries(inheritableProperties(piece).map((name) => [name, true]));
    piece.object.inheritData = { origin: originPieces[index].object.id, fields, isOrigin: false };
  });
  return copy;
}

/**
 * The piece as it is once it follows an origin, or none. Of itself it keeps its id, its order and,
 * if the origin has none, its cell in a grid. It takes effect when it is saved.
 */
export function applyOrigin(piece: StoredPiece, origin: StoredPiece | null): StoredPiece {
  if (!origin) {
    const freed = structuredClone(piece);
    collectPieces(freed).forEach(free);
    return freed;
  }
  const { id = '', order, row, col } = piece.object;
  // What names the origin in it names the piece.
  const target = copyAsTarget(origin, (each) =>
    each.object.id === origin.object.id ? id : ComponentUtils.generatePieceId(each.class),
  );
  // Without a cell it would show in every cell of its grid.
  const cell = target.object.row || target.object.col ? {} : { row, col };
  Object.assign(target.object, { order, ...cell });
  return target;
}

/** The piece keeps its values, and follows nobody any more. */
export function free({ object }: StoredPiece): void {
  if (object.inheritData) {
    Object.assign(object.inheritData, { origin: null, fields: {} });
  }
}

/** Others may follow the pieces from now on, so they follow nobody themselves. */
export function setConfigPiecesChildrenIsOrigin(pieces: StoredPiece[], isOrigin: boolean): void {
  for (const { object } of collectPieces(pieces)) {
    object.inheritData ??= { origin: '', originLabel: '', fields: {} };
    object.inheritData.isOrigin = isOrigin;
    if (isOrigin) {
      object.inheritData.origin = null;
      delete object.inheritData.fields;
    }
  }
}

/** What was an origin only as a part of this piece is none any more. */
export function unmarkOrigin(piece: StoredPiece): void {
  for (const { object } of collectPieces(piece)) {
    if (object.inheritData && !object.inheritData.originLabel) {
      object.inheritData.isOrigin = false;
    }
  }
}

/** Makes sure that all below an origin is one too, and that every piece follows an origin or nobody. */
export function settleInheritance(draft: ConfigurationDraft, id: string): void {
  const piece = draft.edit(id);
  const [, parent] = draft.lineage(id);
  if (isOrigin(piece) || (parent && isOrigin(parent))) {
    setConfigPiecesChildrenIsOrigin([piece], true);
  }
  for (const each of collectPieces(piece)) {
    if (isOrigin(each)) {
      setConfigPiecesChildrenIsOrigin([each], true);
    }
    const originId = getOrigin(each);
    const origin = draft.find(originId);
    if (originId && !origin) {
      free(each);
    } else if (originId && origin && !isOrigin(origin)) {
      setConfigPiecesChildrenIsOrigin([draft.edit(originId)], true);
    }
  }
}

export function inheritableProperties(piece: StoredPiece): readonly string[] {
  return PropertyManager.getInheritablePropertiesForClassWithExtension(
    StaticDecoder.getClassName(piece.class),
  );
}
