import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { FormControl } from '@angular/forms';
import { getPartId } from './part-id';
import type { QuestionDefinitionAbstract } from './question-definition-abstract';

/** What a question says about its text field. */
type TextQuestion = QuestionDefinitionAbstract & { secure: boolean; maxLength: number };

/**
 * Ties a text field to the control of its question. A form has hundreds of them, and each check of
 * the page compares all, which costs less than the subscriptions of a form library.
 */
@Directive({
  selector: 'input[appTextField]',
  host: {
    autocapitalize: 'none',
    autocorrect: 'off',
    '[id]': 'question.key',
    '[type]': "question.secure ? 'password' : 'text'",
    '[attr.maxlength]': 'question.maxLength',
    '[value]': "questionForm.value ?? ''",
    '[disabled]': 'questionForm.disabled',
    '[attr.aria-invalid]': 'showsErrors || null',
    '[attr.aria-describedby]': "showsErrors ? getPartId(questionForm, 'errors') : null",
    '(input)': 'takeText()',
    '(blur)': 'questionForm.markAsTouched()',
  },
})
export class TextFieldDirective {
  @Input({ required: true }) question!: TextQuestion;
  @Input({ required: true }) questionForm!: FormControl;

  protected readonly getPartId = getPartId;
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef);

  protected get showsErrors(): boolean {
    return this.question.displayError(this.questionForm);
  }

  protected takeText(): void {
    const { questionForm, field } = this;
    questionForm.markAsDirty();
    questionForm.setValue(field.nativeElement.value);
  }
}
