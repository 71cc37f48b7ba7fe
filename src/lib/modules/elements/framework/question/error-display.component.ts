import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { DoCheck } from '@angular/core';
import type { AbstractControl, ValidationErrors } from '@angular/forms';
import { TranslatePipe } from '@ngx-translate/core';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { getErrorsId } from './errors-id';

interface ErrorMessage {
  /** A translation key. */
  message: string;
  params: unknown;
}

const MESSAGES: Record<string, string | undefined> = {
  minlength_Collection: 'validation_minlength_collection_error_message',
  maxlength_Collection: 'validation_maxlength_collection_error_message',
  required: 'validation_required_error_message',
  incomplete_DatePickerQuestion: 'validation_incomplete_date_error_message',
  incomplete_TimePickerQuestion: 'validation_incomplete_time_error_message',
  outOfBounds: 'validation_out_of_bounds_error_message',
  minlength: 'validation_minlength_error_message',
  maxlength: 'validation_maxlength_error_message',
  pattern: 'validation_pattern_textbox_error_message',
  forbiddenValue: 'validation_forbiddenValue_error_message',
};

/** Says what is wrong with the value of a question, while its errors are to be seen. */
@Component({
  selector: 'app-error-display-cmp',
  imports: [TranslatePipe],
  template: `
    @if (question.displayError(questionForm)) {
      @for (error of errorMessages; track error.message) {
        <div class="error-message">
          {{ error.message | translate: { params: error.params } }}
        </div>
      }
    }
  `,
  host: { '[id]': 'getErrorsId(questionForm)' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ErrorDisplayComponent implements DoCheck {
  @Input({ required: true }) questionForm!: AbstractControl;
  /** The registry name of the question's kind, some of which have messages of their own. */
  @Input({ required: true }) element!: string;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;

  errorMessages: ErrorMessage[] = [];

  protected readonly getErrorsId = getErrorsId;
  private errors: ValidationErrors | null = null;

  ngDoCheck(): void {
    // Each check of the control makes a new record.
    if (this.questionForm.errors !== this.errors) {
      this.errors = this.questionForm.errors;
      this.updateErrorMessages();
    }
  }

  updateErrorMessages(): void {
    const { incomplete, ...others } = this.errors ?? {};
    // Who has begun an answer need not read that one is required.
    const errors = incomplete ? { incomplete } : others;
    this.errorMessages = Object.entries(errors).map(([errorName, params]) => ({
      message: this.getErrorMessage(errorName, this.element),
      params,
    }));
  }

  getErrorMessage(errorName: string, element: string): string {
    const message = MESSAGES[`${errorName}_${element}`] ?? MESSAGES[errorName];
    if (!message) {
      throw new Error(`errorType ${errorName} is not knowned in ErrorDisplayComponent`);
    }
    return message;
  }
}
