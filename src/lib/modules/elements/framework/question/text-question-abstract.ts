import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ValidationValue } from '#lib/config-forms/definitions/validation-value';
import {
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** A question that is answered in a text field. */
@DefinitionExtends('QuestionDefinitionAbstract')
export abstract class TextQuestionAbstract extends QuestionDefinitionAbstract {
  @StyleValue()
  @InheritableProperty(null)
  textStyle!: string | null;

  @InheritableProperty(false)
  secure!: boolean;

  @ValidationValue('valueType')
  @InheritableProperty('any')
  type!: 'any' | 'number' | 'phone';

  @ValidationValue('maxLength')
  @InheritableProperty(99999)
  maxLength!: number;

  @ValidationValue('minLength')
  @InheritableProperty(0)
  minLength!: number;

  /** The keyboard that suits the kind of value, undefined for the phone's usual one. */
  getKeyBordTypeMobile(): 'phone' | undefined {
    return this.type === 'number' || this.type === 'phone' ? 'phone' : undefined;
  }

  override get className(): string {
    return 'TextQuestionAbstract';
  }
}
