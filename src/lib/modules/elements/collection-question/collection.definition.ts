import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ValidationValue } from '#lib/config-forms/definitions/validation-value';
import type { CollectionQuestion } from '#lib/elements/framework/question/collection-question';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
  TranslationValue,
} from '#lib/shared/decorators/decorators';

/** Asks the same questions once for each row. Its answer is the list of the rows. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class Collection extends QuestionDefinitionAbstract implements CollectionQuestion {
  /** Only stored, like `evalTitle`. */
  @TranslationValue()
  @InheritableProperty(null)
  title!: string | null;

  @TranslationValue()
  @InheritableProperty(null)
  evalTitle!: string | null;

  @TranslationValue()
  @InheritableProperty(null)
  addButtonText!: string | null;

  @TranslationValue()
  @InheritableProperty(null)
  removeButtonText!: string | null;

  @InheritableProperty(null)
  addButton!: boolean | null;

  @StyleValue()
  @InheritableProperty(null)
  addButtonStyle!: string | null;

  @InheritableProperty(null)
  removeButton!: boolean | null;

  /** Whether the button stands beside each element of a row, and not once below them. */
  @InheritableProperty(null)
  removeButtonSameLine!: boolean | null;

  @StyleValue()
  @InheritableProperty(null)
  removeButtonClass!: string | null;

  /** Of each row. */
  @StyleValue()
  @InheritableProperty(null)
  collectionStyle!: string | null;

  @ValidationValue('minLength')
  @InheritableProperty(0)
  minNumberOfElements!: number;

  @ValidationValue('maxLength')
  @InheritableProperty(99)
  maxNumberOfElements!: number;

  /** What each row holds, in the order of this list. */
  @ConfigPieceProperty('multi')
  elements!: ElementDefinitionAbstract[];

  @InheritableProperty(null)
  atAddButton!: string | null;

  @InheritableProperty(null)
  atRemoveButton!: string | null;

  override get className(): string {
    return 'Collection';
  }
}
