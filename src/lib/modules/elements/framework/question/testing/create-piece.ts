// Elements inherit from it by name.
import '#lib/config-forms/definitions/config-helper';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';

/** Makes a piece as the decoder does, with its defaults. */
export function createPiece<Piece extends ConfigPiece>(
  pieceClass: new () => Piece,
  values: Record<string, unknown> = {},
): Piece {
  const piece = new pieceClass();
  piece.pieceName = piece.className;
  AttributeManager.applyDefaultValues(piece, values);
  return piece;
}
