import type { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { BlockDefinitionAbstract } from '#lib/config-forms/definitions/block-definition-abstract';
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
  TranslationValue,
} from '#lib/shared/decorators/decorators';

/** A block that runs actions when it is pressed. */
@DefinitionExtends('BlockDefinitionAbstract')
export abstract class ButtonDefinitionAbstract extends BlockDefinitionAbstract {
  /** Stand inside the button in place of its text. */
  @ConfigPieceProperty('multi', [])
  elements!: ElementDefinitionAbstract[];

  @ConfigPieceProperty('single', () => StaticDecoder.createClass('ActionList', {}))
  actionList!: ActionList;

  /** A translation key, or the text itself. */
  @TranslationValue()
  @InheritableProperty(null)
  text!: string | null;

  /** An expression that gives the text instead of `text`. */
  @TranslationValue()
  @InheritableProperty(null)
  evalText!: string | null;

  @StyleValue()
  @InheritableProperty(null)
  style!: string | null;

  /** Stands in place of `style` for a moment after a press. */
  @StyleValue()
  @InheritableProperty(null)
  tapStyle!: string | null;

  @InheritableProperty(false)
  textWrap!: boolean;

  @InheritableProperty('center')
  textAlignment!: 'center' | 'left' | 'right';

  /** On a phone, the place of the button in its container. */
  @InheritableProperty('stretch')
  buttonAlignment!: 'stretch' | 'center' | 'left' | 'right';

  /** The name under which interface tests find the button. */
  @InheritableProperty(null)
  atButton!: string | null;

  override onCreate(): void {
    this.text = 'Texte bouton à définir';
  }

  override get className(): string {
    return 'ButtonDefinitionAbstract';
  }
}
