import type { InheritData, StoredPiece } from '#lib/documents/config-document';
import { isStoredPiece, piecesIn } from '#lib/config-management/tree/pieces';
import { inheritableProperties } from './inheritance';

/**
 * The piece as it is stored now, with what was changed in a form since the form opened. What others changed
 * meanwhile stays: a drop into the piece, a move out of it, a value that came from its origin.
 */
export function takeOverChanges<Piece extends StoredPiece>(
  stored: Piece,
  opened: StoredPiece,
  edited: StoredPiece,
): Piece {
  const object: Record<string, unknown> = { ...stored.object };
  const names = new Set([...Object.keys(opened.object), ...Object.keys(edited.object)]);
  const changed = [...names].filter((name) => !isEqual(opened.object[name], edited.object[name]));
  for (const name of changed) {
    const values = [stored, opened, edited].map((piece) => piece.object[name]);
    const value = values.some(holdsPieces) ? mergePieces(values) : values[2];
    if (value === undefined) {
      delete object[name];
    } else {
      object[name] = value;
    }
  }
  const inheritData = keepOwn(object['inheritData'] as InheritData, opened, edited, changed);
  return {
    ...stored,
    class: edited.class,
    object: { ...object, ...(inheritData && { inheritData }) },
  };
}

/** A list keeps the order of the form, then come the pieces that it did not know. */
function mergePieces([stored, opened, edited]: unknown[]): unknown {
  const [storedPieces, openedPieces] = [stored, opened].map(
    (value) => new Map(piecesIn(value).map((piece) => [piece.object.id, piece])),
  );
  const merged = piecesIn(edited).flatMap((piece) => {
    const { id } = piece.object;
    const before = openedPieces.get(id);
    const now = storedPieces.get(id);
    storedPieces.delete(id);
    if (!before) {
      return piece;
    }
    return now ? takeOverChanges(now, before, piece) : [];
  });
  const unknown = [...storedPieces.values()].filter(({ object }) => !openedPieces.has(object.id));
  const pieces = [...merged, ...unknown];
  return [stored, opened, edited].some(Array.isArray) ? pieces : pieces[0];
}

/**
 * Whoever changes a value that follows the origin means to have one of his own, and without a flag it follows.
 * Unless he changed it by tying it to the origin.
 */
function keepOwn(
  inheritData: InheritData | undefined,
  opened: StoredPiece,
  edited: StoredPiece,
  changed: string[],
): InheritData | undefined {
  const [before, after] = [opened, edited].map((piece) => piece.object.inheritData);
  if (!inheritData?.origin || before?.origin !== after?.origin) {
    return inheritData;
  }
  const inheritable = inheritableProperties(edited);
  const own = changed.filter(
    (name) => inheritable.includes(name) && (before?.fields?.[name] || !after?.fields?.[name]),
  );
  return {
    ...inheritData,
    fields: { ...inheritData.fields, ...Object.fromEntries(own.map((name) => [name, false])) },
  };
}

function holdsPieces(value: unknown): boolean {
  return Array.isArray(value) ? value.some(isStoredPiece) : isStoredPiece(value);
}

function isEqual(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}
