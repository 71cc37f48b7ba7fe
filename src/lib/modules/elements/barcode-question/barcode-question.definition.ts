import type { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';
import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import {
  ConfigPieceProperty,
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** A text that the user types or scans. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class BarcodeQuestionDefinition extends QuestionDefinitionAbstract {
  /** Of the text field, on a phone. */
  @StyleValue()
  @InheritableProperty()
  style!: string | null;

  @InheritableProperty()
  override label!: string | null;

  /** What to replace in a scanned text: a regular expression. */
  @InheritableProperty()
  replaceSearchRegex!: string | null;

  @InheritableProperty()
  replaceByText!: string | null;

  /** Its actions scan the code. */
  @ConfigPieceProperty('single')
  button!: ButtonDefinitionAbstract | null;

  override get className(): string {
    return 'BarcodeQuestionDefinition';
  }
}
