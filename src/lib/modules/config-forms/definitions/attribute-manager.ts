import type { InheritData, StoredObject, StoredPiece } from '#lib/documents/config-document';
import { PropertyManager } from '#lib/shared/decorators/property-manager';
import type { DecodedObject, PropertyRecord } from '#lib/shared/decorators/property-manager';
import { ComponentUtils } from './component-utils';
import type { ConfigPiece } from './config-piece';

/** Completes a new piece with its defaults, and turns a piece back into its stored form. */
export class AttributeManager {
  /** Gives the piece every property that its class registers. */
  static applyDefaultValues(piece: ConfigPiece, decodedObject: DecodedObject): void {
    const values = piece as unknown as DecodedObject;
    for (const property of PropertyManager.getPropertiesForClassWithExtension(piece.className)) {
      const value = decodedObject[property.name] ?? this.createDefault(property, decodedObject);
      values[property.name] = property.configPieceType === 'multi' ? withoutGaps(value) : value;
    }
  }

  /** The stored form, without the values that equal their defaults. The piece is not changed. */
  static getStorableObject(piece: ConfigPiece): StoredPiece {
    if (!(piece as ConfigPiece | null)?.className) {
      console.error('configPiece.className should be defined', piece);
      return piece as unknown as StoredPiece;
    }
    const object: StoredObject = {};
    for (const property of PropertyManager.getPropertiesForClassWithExtension(piece.className)) {
      const stored = this.getStorableValue(
        property,
        (piece as unknown as DecodedObject)[property.name],
      );
      if (stored !== undefined) {
        object[property.name] = stored;
      }
    }
    const storedPiece: StoredPiece = { class: piece.pieceName, object };
    if (!object.id) {
      object.id = ComponentUtils.generatePieceId(piece.pieceName);
      console.log('undefined id', piece, storedPiece);
    }
    return storedPiece;
  }

  /** Whether the value counts as the default, and so need not be stored. */
  static compareValues(value: unknown, defaultValue: unknown): boolean {
    if (defaultValue === null && value === '') {
      return true;
    }
    if (Array.isArray(value) && value.length === 0) {
      return defaultValue === null || Array.isArray(defaultValue);
    }
    // Lists, records and factories are compared as such, never by the text that they would make.
    if (isReference(value) || isReference(defaultValue)) {
      return value === defaultValue;
    }
    // A number field that a form wrote as text still holds its default.
    // eslint-disable-next-line eqeqeq
    return value == defaultValue;
  }

  private static createDefault(property: PropertyRecord, decodedObject: DecodedObject): unknown {
    const { defaultValue } = property;
    if (typeof defaultValue === 'function') {
      return defaultValue(decodedObject);
    }
    if (Array.isArray(defaultValue)) {
      return [...defaultValue];
    }
    return defaultValue ?? (property.configPieceType === 'multi' ? [] : null);
  }

  /** What to store for a property, or undefined to leave it out. */
  private static getStorableValue(property: PropertyRecord, value: unknown): unknown {
    if (property.name === 'inheritData') {
      return this.getStorableInheritData(value as InheritData | null);
    }
    switch (property.type) {
      case 'simple':
      case 'inheritable':
        return this.compareValues(value, property.defaultValue) ? undefined : value;
      case 'configPiece':
        return property.configPieceType === 'multi'
          ? this.getStorableList(value as ConfigPiece[] | null)
          : this.getStorableChild(value as ConfigPiece | null);
      default:
        throw new Error(
          `property type should be simple, inheritable or configPiece, ${property.type as string} given`,
        );
    }
  }

  private static getStorableChild(child: ConfigPiece | null): StoredPiece | undefined {
    return child ? this.getStorableObject(child) : undefined;
  }

  private static getStorableList(children: ConfigPiece[] | null): StoredPiece[] | undefined {
    return children?.length ? children.map((child) => this.getStorableObject(child)) : undefined;
  }

  private static getStorableInheritData(inheritData: InheritData | null): InheritData | undefined {
    if (inheritData?.isOrigin === true) {
      const { originLabel } = inheritData;
      return originLabel ? { isOrigin: true, originLabel } : { isOrigin: true };
    }
    return inheritData?.origin ? inheritData : undefined;
  }
}

/** Old documents have empty places in their lists of pieces. */
function withoutGaps(pieces: unknown): unknown {
  return Array.isArray(pieces) && pieces.includes(null) ? pieces.filter(Boolean) : pieces;
}

function isReference(value: unknown): boolean {
  return typeof value === 'function' || (typeof value === 'object' && value !== null);
}
