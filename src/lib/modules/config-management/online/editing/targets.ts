import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import {
  collectPieces,
  getOrigin,
  isOrigin,
  piecesIn,
} from '#lib/config-management/online/tree/pieces';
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
    // One of them may have stood in an orphan that was removed just before.
    if (!draft.find(originId) || !draft.find(targetId)) {
      continue;
    }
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

/** Gives all that follows an origin only since this edit what that holds by now. A form may have been open for long. */
export function updateNewTies(
  draft: ConfigurationDraft,
  piece: StoredPiece,
  before: StoredPiece | undefined,
): void {
  const known = new Map(collectPieces(before).map(({ object }) => [object.id, object]));
  for (const { object } of collectPieces(piece)) {
    const { origin, fields } = object.inheritData ?? {};
    const former = known.get(object.id);
    const isAsBefore = (name: string) =>
      former?.inheritData?.origin === origin &&
      former?.inheritData?.fields?.[name] &&
      isEqual(former[name], object[name]);
    if (draft.find(origin) && draft.find(object.id)) {
      updateValues(
        draft,
        origin as string,
        object.id as string,
        (name) => !!fields?.[name] && !isAsBefore(name),
      );
    }
  }
}

function updateValues(
  draft: ConfigurationDraft,
  originId: string,
  targetId: string,
  follows = (name: string) => draft.find(targetId)?.object.inheritData?.fields?.[name] !== false,
): void {
  for (const { name } of propertiesOf(draft, originId, 'inheritable')) {
    if (!follows(name)) {
      continue;
    }
    const inherited = draft.find(originId)?.object[name];
    const counterpart = isReference(name) && findCounterpart(draft, inherited as string, targetId);
    const value = counterpart || inherited;
    if (!isEqual(value, draft.find(targetId)?.object[name])) {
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
  const origins = draft.lineage(originId);
  const wholeOrigin = origins.findLast(isOrigin);
  return piecesIn(draft.find(targetId)?.object[property])
    .filter((child) => !origins.includes(child))
    .filter((child) => !wholeOrigin || !draft.lineage(getOrigin(child)).includes(wholeOrigin))
    .map((child) => child.object.id as string);
}

function isEqual(one: unknown, other: unknown): boolean {
  return JSON.stringify(one) === JSON.stringify(other);
}

function propertiesOf(
  draft: ConfigurationDraft,
  id: string,
  kind: 'inheritable' | 'configPiece',
): readonly PropertyRecord[] {
  const className = StaticDecoder.getClassName(draft.find(id)?.class ?? '');
  return PropertyManager.getPropertiesForClassWithExtension(className, kind);
}
