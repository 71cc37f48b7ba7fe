import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { isReference } from '#lib/config-management/editing/copy-piece';
import { applyOrigin, copyAsTarget } from '#lib/config-management/editing/inheritance';
import { ConfigBrowserService } from '#lib/config-management/tree/config-browser.service';
import { collectPieces, getOrigin } from '#lib/config-management/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import type { EditedPart } from './edited-part';

/** Ties a property to the origin of its piece, whose value it takes at once, or sets it free with the value it has. */
export function followOrigin(part: EditedPart, property: string, isFollowing: boolean): void {
  const origin = findOrigin(part);
  if (isFollowing && origin) {
    part.write(property, readOrigin(part, origin, property));
  }
  setFollowing(part, property, isFollowing);
}

/** Like `followOrigin`, but a list that is set free begins anew. */
export function followOriginList(part: EditedPart, property: string, isFollowing: boolean): void {
  if (isFollowing) {
    copyOriginList(part, property);
  } else {
    part.write(property, []);
  }
  setFollowing(part, property, isFollowing);
}

/** Gives the piece the list of its origin. Each piece in it follows its counterpart there. */
export function copyOriginList(part: EditedPart, property: string): void {
  const origin = findOrigin(part);
  if (origin) {
    const target = StaticDecoder.configDecodeRec<ConfigPiece>(copyAsTarget(origin), false);
    part.write(property, (target as unknown as Record<string, unknown>)[property] ?? []);
  }
}

/** Makes the piece a copy of its origin, or of nobody any more. It takes effect when it is saved. */
export function applyOriginTo(part: EditedPart, origin: StoredPiece | null): void {
  const applied = StaticDecoder.configDecodeRec<ConfigPiece>(
    applyOrigin(getStored(part), origin),
    false,
  );
  for (const { name } of PropertyManager.getPropertiesForClassWithExtension(applied.className)) {
    part.write(name, (applied as unknown as Record<string, unknown>)[name]);
  }
}

export function getStored(part: EditedPart): StoredPiece {
  return AttributeManager.getStorableObject(part.values as ConfigPiece);
}

function setFollowing(part: EditedPart, property: string, isFollowing: boolean): void {
  const { inheritData } = part;
  const fields = { ...inheritData.fields, [property]: isFollowing };
  part.write('inheritData', { ...inheritData, fields });
}

function findOrigin({ inheritData }: EditedPart): StoredPiece | undefined {
  return inheritData.origin
    ? ConfigBrowserService.getConfigPieceById(inheritData.origin)
    : undefined;
}

function readOrigin(part: EditedPart, origin: StoredPiece, property: string): unknown {
  const decoded = StaticDecoder.configDecodeRec<Record<string, unknown>>(
    structuredClone(origin),
    false,
  );
  const value = decoded[property];
  return isReference(property) ? (findCounterpart(part, value) ?? value) : value;
}

/** Where the origin names a piece beside it, the follower names the one that stands in its place. */
function findCounterpart(part: EditedPart, originId: unknown): string | undefined {
  const pieces = collectPieces(getStored(part.root));
  return pieces.find((piece) => getOrigin(piece) === originId)?.object.id;
}
