import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { applyOrigin } from '#lib/config-management/online/editing/inheritance';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import type { StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import type { EditedPart } from './edited-part';
import { findCurrent } from './open-piece';

/** Ties a property to the origin of its piece, whose value it takes at once, or sets it free with the value it has. */
export function followOrigin(part: EditedPart, property: string, isFollowing: boolean): void {
  if (isFollowing) {
    // What was typed until now makes no value of one's own any more.
    part.take(property, part.read(property));
  }
  setFollowing(part, property, isFollowing);
  if (isFollowing) {
    takeSaved(part, [property]);
  }
}

/** Like `followOrigin` for several properties, which get the given values when they are set free. */
export function followOriginTogether(
  part: EditedPart,
  freeValues: object,
  isFollowing: boolean,
): void {
  for (const [property, value] of Object.entries(freeValues)) {
    followOrigin(part, property, isFollowing);
    if (!isFollowing) {
      part.write(property, value);
    }
  }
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

/**
 * Whoever changes a value that follows the origin, where the form lets him, means to have one of his own. Without a
 * flag it follows, too.
 */
export function setOwnFree(part: EditedPart): void {
  if (part.inheritData.origin) {
    const { className } = part.values as ConfigPiece;
    PropertyManager.getInheritablePropertiesForClassWithExtension(className)
      .filter((name) => part.inheritData.fields?.[name] !== false && part.isOwn(name))
      .forEach((name) => setFollowing(part, name, false));
  }
}

/** Gives the piece the list of its origin. Each piece in it follows its counterpart there. */
export function copyOriginList(part: EditedPart, property: string): void {
  const { origin: originId } = part.inheritData;
  const origin = originId && ConfigBrowserService.getConfigPieceById(originId);
  if (origin) {
    take(part, applyOrigin(getStored(part), origin), [property]);
    takeSaved(part, [property]);
  }
}

/** Makes the piece a copy of its origin, or of nobody any more. It takes effect when it is saved. */
export function applyOriginTo(part: EditedPart, origin: StoredPiece | null): void {
  const applied = applyOrigin(getStored(part), origin);
  const properties = PropertyManager.getPropertiesForClassWithExtension(
    StaticDecoder.getClassName(applied.class),
  ).map(({ name }) => name);
  take(part, applied, properties);
  if (origin) {
    takeSaved(part, properties);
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

/** Shows at once what a save will make of the properties: only then is it known what stands beside the piece. */
function takeSaved(part: EditedPart, properties: readonly string[]): void {
  const saved = findCurrent(part);
  if (saved) {
    take(part, saved, properties);
  }
}

function take(part: EditedPart, stored: StoredPiece, properties: readonly string[]): void {
  const decoded = StaticDecoder.configDecodeRec<Record<string, unknown>>(
    structuredClone(stored),
    false,
  );
  properties.forEach((property) => part.take(property, decoded[property]));
}
