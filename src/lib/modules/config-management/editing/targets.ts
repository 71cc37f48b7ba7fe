import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { collectPieces, getOrigin, isOrigin, piecesIn } from '#lib/config-management/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import type { PropertyRecord } from '#lib/shared/decorators/property-manager';
import { Clone } from '#lib/shared/utils/clone';
import type { ConfigurationDraft } from './configuration-draft';
import { isReference } from './copy-piece';
import { deriveId } from './derive-id';
import { copyAsTarget } from './inheritance';

/**
 * Brings all that follows a piece in step with it: the values that it does not have of its own, and the
 * child pieces. Orphans, which stand for none of the origin's, stay unless they are to be removed.
 */
export function updateTargets(
  draft: ConfigurationDraft,
  originId: string,
  removeOrphans: boolean,
): void {
  for (const targetId of draft.targetsOf(originId)) {
    updateValues(draft, originId, targetId);
    for (const { name, configPieceType } of propertiesOf(draft, originId, 'configPiece')) {
      if (removeOrphans) {
        findOrphans(draft, originId, targetId, name).forEach((id) => draft.remove(id));
      }
      for (const child of piecesIn(draft.find(originId)?.object[name])) {
        createTargetChild(draft, targetId, name, child, configPieceType === 'multi');
      }
    }
  }
}

/** Gives a target a copy of a child piece of its origin. One that has it already, or something of its own in that place, stays as it is. */
export function createTargetChild(
  draft: ConfigurationDraft,
  targetId: string,
  property: string,
  child: StoredPiece,
  isList: boolean,
): void {
  const hasOwn = !isList && piecesIn(draft.find(targetId)?.object[property]).length > 0;
  if (hasOwn || findCounterpart(draft, child.object.id, targetId)) {
    return;
  }
  const copy = copyAsTarget(child, (piece) => createFreeId(draft, piece, targetId));
  draft.add(targetId, property, copy, isList);
  for (const piece of collectPieces(copy)) {
    // What the copy names may stand outside of it, beside the target.
    updateValues(draft, getOrigin(piece) as string, piece.object.id as string);
  }
}

/** An earlier copy may have gone elsewhere. */
function createFreeId(
  draft: ConfigurationDraft,
  { class: name, object }: StoredPiece,
  targetId: string,
): string {
  let id = deriveId(name, object.id, targetId);
  while (draft.find(id)) {
    id = deriveId(name, id);
  }
  return id;
}

function updateValues(draft: ConfigurationDraft, originId: string, targetId: string): void {
  const { fields = {} } = draft.find(targetId)?.object.inheritData ?? {};
  for (const { name } of propertiesOf(draft, originId, 'inheritable')) {
    if (fields[name] === false) {
      continue;
    }
    const inherited = draft.find(originId)?.object[name];
    const counterpart = isReference(name) && findCounterpart(draft, inherited as string, targetId);
    const value = counterpart || inherited;
    if (JSON.stringify(value) !== JSON.stringify(draft.find(targetId)?.object[name])) {
      const { object } = draft.edit(targetId);
      object[name] = Clone.deepCloneNoFunctions(value);
      // Without a flag it follows, too, and the form shows the flag.
      object.inheritData = {
        ...object.inheritData,
        fields: { ...object.inheritData?.fields, [name]: true },
      };
    }
  }
}

/** The piece that stands for a piece of the origin in the same copy as the target, the nearest one. */
function findCounterpart(
  draft: ConfigurationDraft,
  originId: string | undefined,
  targetId: string,
): string | undefined {
  const candidates = draft.targetsOf(originId ?? '');
  return draft
    .lineage(targetId)
    .filter(getOrigin)
    .map((around) => candidates.find((id) => draft.lineage(id).includes(around)))
    .find(Boolean);
}

/** The child pieces of a target that stand for none of its origin, wherever that may have moved. */
function findOrphans(
  draft: ConfigurationDraft,
  originId: string,
  targetId: string,
  property: string,
): string[] {
  const wholeOrigin = draft.lineage(originId).findLast(isOrigin);
  return piecesIn(draft.find(targetId)?.object[property])
    .filter((child) => !wholeOrigin || !draft.lineage(getOrigin(child)).includes(wholeOrigin))
    .map((child) => child.object.id as string);
}

function propertiesOf(
  draft: ConfigurationDraft,
  id: string,
  kind: 'inheritable' | 'configPiece',
): readonly PropertyRecord[] {
  const className = StaticDecoder.getClassName(draft.find(id)?.class ?? '');
  return PropertyManager.getPropertiesForClassWithExtension(className, kind);
}
