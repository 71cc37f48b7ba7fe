import { Directive } from '@angular/core';
import { IS_TOUCHED } from '#lib/elements/framework/question/is-touched';
import { SettledQuestionAbstract } from '#lib/elements/framework/question/settled-question-abstract';
import type { DatePickerQuestion } from './date-picker-question.definition';
import { ISO_MASK, formatDate, readDate } from './dates';

/** What a date question does in both builds. */
@Directive()
export abstract class DatePickerCommonComponent extends SettledQuestionAbstract<DatePickerQuestion> {
  protected readonly isTouched = IS_TOUCHED;

  /** The first and the last day that are offered, since the question was opened. */
  protected minDate = '';
  protected maxDate = '';

  /** Takes over a day from the browser's own field, or that there is none. */
  protected takeDate(text: string): void {
    const date = readDate(text, ISO_MASK);
    this.questionForm.markAsDirty();
    this.questionForm.setValue(date ? formatDate(date, this.question.saveFormat) : '');
  }
}
