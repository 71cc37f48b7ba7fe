import { TextQuestionAbstract } from '#lib/elements/framework/question/text-question-abstract';
import { DefinitionExtends, InheritableProperty } from '#lib/shared/decorators/decorators';

/** A text field that holds its own label while it is empty. */
@DefinitionExtends('TextQuestionAbstract')
export class TextboxQuestion extends TextQuestionAbstract {
  /** Only stored: the keyboard follows `type`. */
  @InheritableProperty('default')
  keyboardType!: string;

  override get className(): string {
    return 'TextboxQuestion';
  }
}
