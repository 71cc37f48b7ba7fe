import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
  TranslationValue,
} from '#lib/shared/decorators/decorators';

/** A player for a video. */
@DefinitionExtends('BlockDefinitionAbstract')
export class VideoDefinition extends BlockDefinitionAbstract {
  /** An address. */
  @InheritableProperty()
  path!: string | null;

  /** An expression that gives the reference to a kept file instead. */
  @InheritableProperty()
  evalPath!: string | null;

  // The player takes the width of its place, so these only matter to the designer.
  @StyleValue()
  @InheritableProperty()
  style!: string | null;

  @InheritableProperty('')
  width!: string;

  @InheritableProperty('')
  height!: string;

  @InheritableProperty()
  stretch!: string | null;

  @TranslationValue()
  @InheritableProperty()
  label!: string | null;

  @TranslationValue()
  @InheritableProperty()
  evalLabel!: string | null;

  @InheritableProperty()
  ratio!: number | null;

  @InheritableProperty()
  conditionOperator!: string | null;

  /** Only its text is shown. */
  @ConfigPieceProperty('single')
  button!: ButtonDefinitionAbstract | null;

  override get className(): string {
    return 'VideoDefinition';
  }
}
