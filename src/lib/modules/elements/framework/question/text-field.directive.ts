import { Directive, ElementRef, Input, NgZone, inject } from '@angular/core';
import type { DoCheck } from '@angular/core';
import type { FormControl } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { Config } from '#lib/shared/config';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { getErrorsId } from './errors-id';
import { followScanner } from './follow-scanner';
import { growWithText } from './growing-height';
import { touchWhenLeft } from './touch-when-left';

/** What a question says about its text field. */
type TextQuestion = QuestionDefinitionAbstract & { secure?: boolean; maxLength?: number };

/** A rare space: a field of one line shows it for each line break, which the browser would leave out. */
const LINE_BREAK = '\u2005';

/**
 * Ties a text field to the control of its question. Comparing the two at each check costs a large form
 * less than the subscriptions of the form library, which recompute the whole form for each field.
 */
@Directive({
  selector: 'input[questionForm], textarea[questionForm]',
  host: {
    autocapitalize: 'none',
    autocorrect: 'off',
    '[id]': 'question.key',
    '[attr.automationText]': "isPhone ? 'at' + question.key : null",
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

  protected readonly isPhone = Config.IS_MOBILE_NATIVE;
  protected readonly getErrorsId = getErrorsId;
  protected readonly touchWhenLeft = touchWhenLeft;
  private readonly field =
    inject<ElementRef<HTMLInputElement | HTMLTextAreaElement>>(ElementRef).nativeElement;
  private readonly grow = growWithText(this.field);
  /** How the field shows a line break. */
  private readonly lineBreak = this.field instanceof HTMLInputElement ? LINE_BREAK : '\n';

  constructor() {
    const { field } = this;
    // No screen has to follow this.
    inject(NgZone).runOutsideAngular(() => {
      followScanner(field);
      if (field instanceof HTMLTextAreaElement) {
        field.addEventListener('beforeinput', refuseLineBreak);
      }
    });
  }

  ngDoCheck(): void {
    this.showAnswer();
  }

  /** Writes only what is different: that spares a large form most of the work, and keeps the caret. */
  private showAnswer(): void {
    const { field, questionForm } = this;
    const text = String(questionForm.value ?? '').replace(/\r?\n|\r/g, this.lineBreak);
    if (field.value !== text) {
      field.value = text;
      this.grow();
    }
    if (field.disabled !== questionForm.disabled) {
      field.disabled = questionForm.disabled;
    }
  }

  protected get showsErrors(): boolean {
    return this.question.displayError(this.questionForm);
  }

  protected takeText(): void {
    const text = this.field.value.replaceAll(this.lineBreak, '\n');
    if (this.question.secure) {
      TypedSecrets.add(this.question.key ?? '', text);
    }
    this.questionForm.markAsDirty();
    this.questionForm.setValue(text);
    this.grow();
    // Who listens may have put back the value from before, which later looks like no change.
    this.showAnswer();
  }
}

/** A field that grows with its text takes one line, too. */
function refuseLineBreak(event: InputEvent): void {
  if (event.inputType === 'insertLineBreak') {
    event.preventDefault();
  }
}
