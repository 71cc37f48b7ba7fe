import { ComponentUtils } from '#lib/config-forms/definitions/component-utils';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { Clone } from '#lib/shared/utils/clone';

/** The properties whose values are ids of other pieces. */
const REFERENCES = [
  'actionId',
  'useSpecificFormId',
  'reloadFormId',
  'formId',
  'listId',
  'listenToSynchroId',
];

export function isReference(property: string): boolean {
  return REFERENCES.includes(property);
}

/** Makes the id of a copy. */
export type CreateId = (original: StoredPiece) => string;

const createNewId: CreateId = ({ class: name }) => ComponentUtils.generatePieceId(name);

/** A copy with new ids. What names a piece of the subtree names its copy there. */
export function copyPiece<Piece extends StoredPiece>(piece: Piece, createId = createNewId): Piece {
  const copy = Clone.deepCloneNoFunctions(piece);
  const pieces = collectPieces([copy]);
  const newIds = new Map<unknown, string>();
  for (const each of pieces) {
    const id = createId(each);
    newIds.set(each.object.id, id);
    each.object.id = id;
  }
  for (const { object } of pieces) {
    for (const property of REFERENCES) {
      const newId = newIds.get(object[property]);
      if (newId && object[property]) {
        object[property] = newId;
      }
    }
  }
  return copy;
}
