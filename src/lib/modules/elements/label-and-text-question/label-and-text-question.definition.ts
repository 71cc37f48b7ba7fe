import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ValidationValue } from '#lib/config-forms/definitions/validation-value';
import {
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** A text field under its label. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class LabelAndTextQuestion extends QuestionDefinitionAbstract {
  @StyleValue()
  @InheritableProperty(null)
  textStyle!: string | null;

  @InheritableProperty('default')
  keyboardType!: 'default' | 'datetime' | 'number' | 'url' | 'email' | 'phone';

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
    return 'LabelAndTextQuestion';
  }
}
