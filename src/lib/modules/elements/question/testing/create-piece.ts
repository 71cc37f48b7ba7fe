// Elements inherit from it by name.
import '#lib/config-forms/definitions/config-helper';
import { AttributeManager } from '#lib/config-forms/definitions/attribute-manager';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ValidationValue } from '#lib/config-forms/definitions/validation-value';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
} from '#lib/shared/decorators/decorators';

/** Makes a piece as the decoder does, with its defaults. */
export function createPiece<Piece extends ConfigPiece>(
  pieceClass: new () => Piece,
  values: Record<string, unknown> = {},
): Piece {
  // The class is built without arguments, so what a test wants to set goes through `values`.
  const piece = new pieceClass();
  // The name comes from the getter of the class, so it is there before the defaults are applied.
  piece.pieceName = piece.className;
  AttributeManager.applyDefaultValues(piece, values);
  return piece;
}

/** A collection, as far as forms know of it. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class TestCollection extends QuestionDefinitionAbstract {
  /**
   * With the default of 0, a test that wants a minimum has to pass one.
   */
  @ValidationValue('minLength')
  @InheritableProperty(0)
  minNumberOfElements!: number;

  @ConfigPieceProperty('multi')
  elements!: ElementDefinitionAbstract[];

  /**
   * Says "Collection" and not the name of this class; `createPiece` copies it into `pieceName`, so
   * code that goes by the name takes the piece for a collection.
   */
  override get className(): string {
    return 'Collection';
  }
}
