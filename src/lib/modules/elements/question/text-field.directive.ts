import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { DoCheck } from '@angular/core';
import type { FormControl } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { getErrorsId } from './errors-id';
import { touchWhenLeft } from './touch-when-left';

/** What a question says about its text field. */
type TextQuestion = QuestionDefinitionAbstract & { secure?: boolean; maxLength?: number };

/**
 * Ties a text field to the control of its question. Comparing the two at each check costs a large form
 * less than the subscriptions of the form library, which recompute the whole form for each field.
 */
@Directive({
  selector: 'input[questionForm]',
  host: {
    autocapitalize: 'none',
    autocorrect: 'off',
    '[id]': 'question.key',
    '[attr.type]': "question.secure ? 'password' : 'text'",
    '[attr.maxlength]': 'question.maxLength',
    '[attr.aria-invalid]': 'showsErrors || null',
    '[attr.aria-describedby]': 'showsErrors ? getErrorsId(questionForm) : null',
    '(input)': 'takeText()',
    '(blur)': 'touchWhenLeft(questionForm)',
  },
})
export class TextFieldDirective implements DoCheck {
  @Input({ required: true }) question!: TextQuestion;
  @Input({ required: true }) questionForm!: FormControl;

  protected readonly getErrorsId = getErrorsId;
  protected readonly touchWhenLeft = touchWhenLeft;
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  /** Writes only what is different: that spares a large form most of the work, and keeps the caret. */
  ngDoCheck(): void {
    const { field, questionForm } = this;
    const text = String(questionForm.value ?? '');
    if (field.value !== text) {
      field.value = text;
    }
    if (field.disabled !== questionForm.disabled) {
      field.disabled = questionForm.disabled;
    }
  }

  protected get showsErrors(): boolean {
    return this.question.displayError(this.questionForm);
  }

  protected takeText(): void {
    if (this.question.secure) {
      TypedSecrets.add(this.question.key ?? '', this.field.value);
    }
    this.questionForm.markAsDirty();
    this.questionForm.setValue(this.field.value);
    // Who listens may have put back the value from before, which later looks like no change.
    this.ngDoCheck();
  }
}
