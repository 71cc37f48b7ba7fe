import type { FormControl } from '@angular/forms';
import type { Answer, AnswerPlace } from '#lib/elements/framework/question/form-answers.service';
import { formatDate, readDate } from './dates';
import type { DatePickerQuestion } from './date-picker-question.definition';

/** On a phone a date is never empty: it begins as today. The form holds it by the question's mask. */
export class DateAnswer implements Answer {
  constructor(private readonly place: AnswerPlace<DatePickerQuestion, FormControl<unknown>>) {
    place.questionForm.registerOnChange((value: unknown) => this.writeValue(value));
    this.writeValue(place.questionForm.value);
  }

  destroy(): void {}

  /** What can't be read as a date stays as it is. */
  private writeValue(value: unknown): void {
    const { question, questionForm } = this.place;
    const isEmpty = value === null || value === undefined || value === '';
    const date = isEmpty ? new Date() : readDate(value, question.saveFormat);
    if (date) {
      questionForm.setValue(formatDate(date, question.saveFormat), {
        emitModelToViewChange: false,
      });
    }
  }
}
