import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { deriveId } from '#lib/config-management/online/editing/derive-id';
import {
  collectIds,
  collectPieces,
  copyWithoutRetired,
  forEachChild,
  piecesIn,
} from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';

/** A copy of its own, in which global variables stay what they are. */
export function decode(stored: StoredPiece): ConfigPiece {
  return StaticDecoder.configDecodeRec(copyWithoutRetired(stored), false);
}

/**
 * The piece with those that only decoding makes: defaults, such as the actions of a button, and what stands there
 * as a plain record. Their ids are the same each time, and for each designer.
 */
export function addImplied(stored: StoredPiece): StoredPiece {
  const whole = AttributeManager.getStorableObject(decode(stored));
  const storedIds = collectIds(collectPieces(stored));
  for (const piece of collectPieces(whole)) {
    forEachChild(piece, (child, property) => {
      if (!storedIds.has(child.object.id)) {
        const place = piecesIn(piece.object[property]).indexOf(child);
        child.object.id = deriveId(child.class, piece.object.id, property, place);
      }
    });
  }
  return whole;
}

/**
 * The stored piece with the implied ones that a form has changed. What is missing there would count as deleted by
 * somebody else.
 */
export function addImpliedFor(
  stored: StoredPiece,
  opened: StoredPiece,
  edited: StoredPiece,
): StoredPiece {
  const result = structuredClone(stored);
  const [whole, before, after] = [addImplied(stored), opened, edited].map(
    (root) => new Map(collectPieces(root).map(({ object }) => [object.id, object])),
  );
  for (const { object } of collectPieces(result)) {
    const [complete = {}, was, is] = [whole, before, after].map((pieces) => pieces.get(object.id));
    for (const [property, value] of Object.entries(complete)) {
      const heldIds = collectIds(piecesIn(object[property]));
      const isImplied = piecesIn(value).some((piece) => !heldIds.has(piece.object.id));
      if (isImplied && JSON.stringify(was?.[property]) !== JSON.stringify(is?.[property])) {
        object[property] = value;
      }
    }
  }
  return result;
}
