import { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ValidationValue } from '#lib/config-forms/definitions/validation-value';
import {
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
} from '#lib/shared/decorators/decorators';

/** A text field that holds its own label while it is empty. */
@DefinitionExtends('QuestionDefinitionAbstract')
export class TextboxQuestion extends QuestionDefinitionAbstract {
  @StyleValue()
  @InheritableProperty(null)
  textStyle!: string | null;

  @InheritableProperty(false)
  secure!: boolean;

  /** Only stored: the keyboard follows `type`. */
  @InheritableProperty('default')
  keyboardType!: string;

  @ValidationValue('valueType')
  @InheritableProperty('any')
  type!: 'any' | 'number' | 'phone';

  @ValidationValue('maxLength')
  @InheritableProperty(99999)
  maxLength!: number;

  @ValidationValue('minLength')
  @InheritableProperty(0)
  minLength!: number;

  /** The keyboard that a phone offers, undefined for its usual one. */
  getKeyBordTypeMobile(): 'phone' | undefined {
    return this.type === 'number' || this.type === 'phone' ? 'phone' : undefined;
  }

  override get className(): string {
    return 'TextboxQuestion';
  }
}
