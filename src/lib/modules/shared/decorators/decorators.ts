import { StyleValueManager } from '#variant/shared/decorators/style-value-manager';
import { TranslationValueManager } from '#variant/shared/decorators/translation-value-manager';
import { DefinitionExtendsManager } from './definition-extends-manager';
import { PropertyManager } from './property-manager';
import type { ConfigPieceKind, PropertyDefault } from './property-manager';

/** The prototype of a piece class, which answers its registry key. */
interface PiecePrototype {
  readonly className: string;
}
type PropertyDeclaration = (piece: PiecePrototype, name: string) => void;

/** Declares a plain stored value. */
export function SimpleProperty(defaultValue?: PropertyDefault): PropertyDeclaration {
  return (piece, name) =>
    PropertyManager.register(piece.className, { name, type: 'simple', defaultValue });
}

/** Declares a stored value that a piece may take over from its inheritance origin. */
export function InheritableProperty(defaultValue?: PropertyDefault): PropertyDeclaration {
  return (piece, name) =>
    PropertyManager.register(piece.className, { name, type: 'inheritable', defaultValue });
}

/** Declares a child piece or a list of them: an edge that every tree walk follows. */
export function ConfigPieceProperty(
  configPieceType: ConfigPieceKind,
  defaultValue?: PropertyDefault,
): PropertyDeclaration {
  return (piece, name) =>
    PropertyManager.register(piece.className, {
      name,
      type: 'configPiece',
      defaultValue,
      configPieceType,
    });
}

/** Declares that a text property holds style class names, separated by blanks. */
export function StyleValue(): PropertyDeclaration {
  return (piece, name) => StyleValueManager.register(piece.className, name);
}

/** Declares that a text property holds a translation key. */
export function TranslationValue(): PropertyDeclaration {
  return (piece, name) => TranslationValueManager.register(piece.className, name);
}

/** Names the classes whose declared properties the class has too, usually one. */
export function DefinitionExtends(
  ...parents: string[]
): (pieceClass: { readonly prototype: PiecePrototype }) => void {
  return (pieceClass) => DefinitionExtendsManager.register(pieceClass.prototype.className, parents);
}
