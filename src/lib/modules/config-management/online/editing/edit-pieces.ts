import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { collectPieces, getOrigin, isOrigin } from '#lib/config-management/online/tree/pieces';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import { ConfigurationDraft } from './configuration-draft';
import { settleInheritance, unmarkOrigin } from './inheritance';
import { createTargetChild, updateNewTies, updateTargets } from './targets';

/** What becomes of the pieces that follow a deleted one. */
export type DeleteBehavior = 'remove' | 'setNoOrigin' | 'shouldNotHaveTargets';

/** Adds a piece to another one, and a copy of it to all that follow that one. */
export function addConfigPiece(
  draft: ConfigurationDraft,
  parentId: string,
  property: string,
  piece: StoredPiece,
): void {
  const parent = draft.edit(parentId);
  const className = StaticDecoder.getClassName(parent.class);
  const kind = PropertyManager.getPropertiesForClassWithExtension(className, 'configPiece').find(
    ({ name }) => name === property,
  );
  if (!kind) {
    throw new Error(`No field ${property} in class ${className}, cannot add new piece`);
  }
  const isList = kind.configPieceType === 'multi';
  draft.add(parentId, property, piece, isList);
  settleInheritance(draft, piece.object.id as string);
  if (isOrigin(parent)) {
    for (const targetId of draft.targetsOf(parentId)) {
      createTargetChild(draft, targetId, property, piece, isList);
    }
  }
}

/** Takes a piece to another place. What follows it stays where it is. Fails when the place is inside the piece. */
export function moveConfigPiece(
  draft: ConfigurationDraft,
  piece: StoredPiece,
  parentId: string,
): void {
  const id = piece.object.id as string;
  if (draft.lineage(parentId).some((around) => around.object.id === id)) {
    throw new Error(`element with id ${id} drop inside itself`);
  }
  draft.remove(id);
  addConfigPiece(draft, parentId, 'elements', piece);
}

/** Puts the saved form of a piece in its place, and brings all that follows it in step. */
export function saveElement(
  draft: ConfigurationDraft,
  piece: StoredPiece,
  removeOrphans: boolean,
): void {
  const id = piece.object.id as string;
  const before = draft.find(id);
  if (before && isOrigin(before) && !isOrigin(piece)) {
    unmarkOrigin(piece);
  }
  draft.replace(id, piece);
  settleInheritance(draft, id);
  // What follows another piece by now is no origin any more, and its followers keep the values they have.
  for (const { object } of collectPieces(piece).filter((each) => !getOrigin(each))) {
    updateTargets(draft, object.id as string, removeOrphans);
  }
  updateNewTies(draft, piece, before);
}

/** Brings in step what follows the origins in a page, or in the settings, that were saved as a whole. */
export function updateAllTargets(
  draft: ConfigurationDraft,
  saved: StoredPiece,
  before: StoredPiece | undefined,
): void {
  const known = new Map(collectPieces(before).map((piece) => [piece.object.id, piece]));
  for (const piece of collectPieces(saved).filter(isOrigin)) {
    const id = piece.object.id as string;
    if (JSON.stringify(piece) !== JSON.stringify(known.get(id))) {
      settleInheritance(draft, id);
      updateTargets(draft, id, false);
    }
  }
}

/** The piece as it would be stored if it were saved now. */
export function foreseeSave(configuration: ProjectConfiguration, piece: StoredPiece): StoredPiece {
  const draft = new ConfigurationDraft(configuration);
  saveElement(draft, structuredClone(piece), false);
  return draft.find(piece.object.id) as StoredPiece;
}

export function removeConfigPiece(
  draft: ConfigurationDraft,
  piece: StoredPiece,
  behavior: DeleteBehavior,
): void {
  const id = piece.object.id as string;
  for (const { object } of collectPieces(draft.edit(id))) {
    for (const targetId of draft.targetsOf(object.id as string)) {
      manageTarget(draft, behavior, object.id as string, targetId);
    }
  }
  removeOnce(draft, id);
}

function manageTarget(
  draft: ConfigurationDraft,
  behavior: DeleteBehavior,
  originId: string,
  targetId: string,
): void {
  switch (behavior) {
    case 'remove':
      return removeOnce(draft, targetId);
    case 'setNoOrigin':
      // Whatever loses its origin is freed at the end of the edit.
      return;
    case 'shouldNotHaveTargets':
      throw new Error(`configPiece ${originId} has targets and that's not authorized`);
    default:
      throw new Error(`targetBehavior ${behavior as string} is not knowned`);
  }
}

/** A piece may stand in another one that was removed just before: a follower in a follower, or an origin in one. */
function removeOnce(draft: ConfigurationDraft, id: string): void {
  if (draft.find(id)) {
    draft.remove(id);
  }
}

/** Numbers the pieces of a list from 0 in their order, and those of the containers among them. */
export function reComputeOrders(pieces: StoredPiece[] | null | undefined): void {
  pieces?.sort((one, other) => orderOf(one) - orderOf(other));
  pieces?.forEach((piece, order) => {
    piece.object.order = order;
    reComputeOrders(piece.object.elements as StoredPiece[] | undefined);
  });
}

/** A form may have stored it as text. */
function orderOf({ object }: StoredPiece): number {
  return Number(object.order ?? 0);
}
