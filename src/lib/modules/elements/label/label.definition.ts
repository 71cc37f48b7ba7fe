import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { SubText } from '#lib/elements/sub-text/sub-text.definition';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** A text on a page. */
@DefinitionExtends('BlockDefinitionAbstract')
export class LabelDefinition extends BlockDefinitionAbstract {
  /** A translation key, or the text itself. */
  @InheritableProperty()
  text!: string | null;

  /** An expression that gives the text instead of `text`. */
  @InheritableProperty()
  evalText!: string | null;

  @StyleValue()
  @InheritableProperty()
  style!: string | null;

  /** On a phone. */
  @InheritableProperty('left')
  horizontalAlignment!: 'left' | 'center' | 'right';

  /** On a phone. */
  @InheritableProperty('top')
  verticalAlignment!: 'top' | 'middle' | 'bottom';

  @InheritableProperty(false)
  textWrap!: boolean;

  /** Runs of text that stand in place of the label's own. */
  @ConfigPieceProperty('multi')
  subTexts!: SubText[];

  /** On a phone, the name under which interface tests find the label. */
  @InheritableProperty()
  atLabel!: string | null;

  override onCreate(): void {
    this.text = 'Texte label à définir';
  }

  override get className(): string {
    return 'LabelDefinition';
  }
}
