import type { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';
import type { PressAction } from '#lib/elements/press-action/press-action.definition';
import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** Pictures or videos that the user takes. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class MediaQuestion extends QuestionDefinitionAbstract {
  @InheritableProperty('picture')
  mediaType!: 'picture' | 'video';

  /** Whether each one is added; otherwise the latest takes the place of the one before. */
  @InheritableProperty(false)
  multiple!: boolean;

  /** Its actions take the pictures or videos. */
  @ConfigPieceProperty('single')
  button!: ButtonDefinitionAbstract | null;

  @ConfigPieceProperty('single')
  tapAction!: PressAction | null;

  @ConfigPieceProperty('single')
  longPressAction!: PressAction | null;

  /** Only stored, as the button has a style of its own. */
  @StyleValue()
  @InheritableProperty()
  buttonStyle!: string | null;

  /** Of each thumbnail. */
  @StyleValue()
  @InheritableProperty()
  mediaStyle!: string | null;

  /** How a thumbnail fills its box on a phone. */
  @InheritableProperty()
  stretch!: 'none' | 'fill' | 'aspectFit' | 'aspectFill' | null;

  /** Only stored: every picture on a phone can be marked. */
  @InheritableProperty(false)
  editPicture!: boolean;

  override get className(): string {
    return 'MediaQuestion';
  }
}
