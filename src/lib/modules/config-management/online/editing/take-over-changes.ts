import { collectPieces, isStoredPiece } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { inheritableProperties } from './inheritance';
import { mergeChanges } from './merge-changes';
import type { Choose } from './merge-changes';

/**
 * The piece as it is stored now, with what was changed in a form since the form opened. What others changed
 * meanwhile stays: a drop into the piece, a move out of it, a value that came from its origin.
 */
export function takeOverChanges<Piece extends StoredPiece>(
  stored: Piece,
  opened: StoredPiece,
  edited: StoredPiece,
  choose = preferForm,
): Piece {
  const merged = structuredClone(mergeChanges<StoredPiece>(stored, opened, edited, choose));
  const [before, after] = [opened, edited].map(
    (piece) => new Map(collectPieces(piece).map((each) => [each.object.id, each])),
  );
  for (const piece of collectPieces(merged)) {
    const { id } = piece.object;
    keepOwn(piece, before.get(id), after.get(id));
  }
  return merged as Piece;
}

/** A form counts, but brings no piece back. */
const preferForm: Choose = (stored, edited) =>
  stored === undefined && isStoredPiece(edited) ? stored : edited;

/** A changed value is the piece's own, unless it came from the origin. Without a flag it would follow. */
function keepOwn({ object }: StoredPiece, opened?: StoredPiece, edited?: StoredPiece): void {
  if (!object.inheritData?.origin || !opened || !edited) {
    return;
  }
  const own = inheritableProperties(edited)
    .filter((name) => !isEqual(opened.object[name], edited.object[name]))
    .filter((name) => !edited.object.inheritData?.fields?.[name]);
  object.inheritData.fields = {
    ...object.inheritData.fields,
    ...Object.fromEntries(own.map((name) => [name, false])),
  };
}

function isEqual(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
