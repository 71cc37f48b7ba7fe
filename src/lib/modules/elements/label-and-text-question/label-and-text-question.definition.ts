/*
 * Adds a keyboard type to what text questions share. The component turns it into an `inputmode` on
 * phones only, and 'default' leaves that unset.
 */
import { TextQuestionAbstract } from '#lib/elements/framework/question/text-question-abstract';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** A text field under its label. */
@DefinitionExtends('TextQuestionAbstract')
export class LabelAndTextQuestion extends TextQuestionAbstract {
  @InheritableProperty('default')
  keyboardType!: 'default' | 'datetime' | 'number' | 'url' | 'email' | 'phone';

  override get className(): string {
    return 'LabelAndTextQuestion';
  }
}
