import type { Observable } from 'rxjs';
import { DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord } from '#lib/documents/document-types';
import {
  DefinitionExtends,
  InheritableProperty,
  StyleValue,
  TranslationValue,
} from '#lib/shared/decorators/decorators';
import type { SubmittableControl } from '#lib/shared/utils/mark-form-group-submitted';
import { ElementDefinitionAbstract } from './element-definition-abstract';
import { ValidationValue } from './validation-value';

/** Completes the document that a form opens with; done when its stream ends. */
export type SetValueHook = (document: DocumentRecord, key: string) => Observable<unknown>;

/** An input of a form. */
@DefinitionExtends('ElementDefinitionAbstract')
export abstract class QuestionDefinitionAbstract extends ElementDefinitionAbstract {
  /** The name of the control in its form, and of the field in the document. */
  @InheritableProperty(null)
  key!: string | null;

  /** An expression that turns each new value, `__value__`, into the one to keep. */
  @InheritableProperty(null)
  valueChange!: string | null;

  /** A translation key, or the text itself. */
  @TranslationValue()
  @InheritableProperty(null)
  label!: string | null;

  @ValidationValue('required')
  @InheritableProperty(null)
  required!: boolean | null;

  @InheritableProperty(false)
  hidden!: boolean;

  /** An expression for the value of a document that has none yet. */
  @InheritableProperty(null)
  defaultValue!: string | null;

  @StyleValue()
  @InheritableProperty(null)
  labelStyle!: string | null;

  /** Of the box around the input. */
  @StyleValue()
  @InheritableProperty(null)
  backgroundStyle!: string | null;

  /** Of the whole question. */
  @StyleValue()
  @InheritableProperty(null)
  containerStyle!: string | null;

  @StyleValue()
  @InheritableProperty(null)
  labelStyleError!: string | null;

  @StyleValue()
  @InheritableProperty(null)
  backgroundStyleError!: string | null;

  /** Before or after the input, inside the box around it or outside. */
  @InheritableProperty('afterIn')
  errorPosition!: 'beforeOut' | 'beforeIn' | 'afterIn' | 'afterOut';

  /** The earliest occasion to show errors. */
  @InheritableProperty('touched')
  displayErrorOn!: 'touched' | 'dirty' | 'submitted' | 'never';

  /** Kinds that take part in preparing the document set their own. */
  setValue: SetValueHook | false = false;

  override setElementType(): void {
    this.elementType = 'question';
  }

  /** Whether the errors of the question's control are to be seen now. */
  displayError(control: SubmittableControl | null | undefined): boolean {
    if (!control) {
      console.error('controle not defiened, should not append');
      return false;
    }
    if (control.valid) {
      return false;
    }
    switch (this.displayErrorOn) {
      case 'touched':
        return control.touched || control.dirty || control.submitted === true;
      case 'dirty':
        return control.dirty || control.submitted === true;
      case 'submitted':
        return control.submitted === true;
      default:
        return false;
    }
  }

  /** Whether a value that is not empty answers the question. A link that leads nowhere does not. */
  isAnswer(value: unknown): boolean {
    return value !== DEFAULT_LOCAL_KEY_VALUE;
  }

  override get className(): string {
    return 'QuestionDefinitionAbstract';
  }
}
