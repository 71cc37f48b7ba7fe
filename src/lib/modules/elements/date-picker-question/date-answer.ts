import type { FormControl } from '@angular/forms';
import type { Answer } from '#lib/elements/framework/question/form-answers.service';
import { formatDate, readDate } from './dates';
import type { DatePickerQuestion } from './date-picker-question.definition';

/** On a phone a date is never empty: it begins as today. The form holds it by the question's mask. */
export class DateAnswer implements Answer {
  question!: DatePickerQuestion;

  constructor(private readonly questionForm: FormControl<unknown>) {
    questionForm.registerOnChange((value: unknown) => this.writeValue(value));
  }

  serve(question: DatePickerQuestion): void {
    this.question = question;
    this.writeValue(this.questionForm.value);
  }

  destroy(): void {}

  /** What can't be read as a date stays as it is. */
  private writeValue(value: unknown): void {
    const { question, questionForm } = this;
    const isEmpty = value === null || value === undefined || value === '';
    const date = isEmpty ? new Date() : readDate(value, question.saveFormat);
    if (date) {
      questionForm.setValue(formatDate(date, question.saveFormat), {
        emitModelToViewChange: false,
      });
    }
  }
}
