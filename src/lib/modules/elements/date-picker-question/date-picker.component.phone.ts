/*
 * Shows a date question on a phone as a text that opens the native calendar. The form's value is
 * formatted twice, once to be read and once as the calendar's starting day, and a picked day goes
 * back through takeDate of the common class. The bounds are worked out once, when the component
 * starts.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { OnInit } from '@angular/core';
import { LabelledQuestionComponent } from '#lib/elements/framework/question/labelled-question.component';
import { PickerFieldComponent } from '#lib/elements/framework/question/picker-field.component';
import { DateAnswer } from './date-answer';
import { DatePickerCommonComponent } from './date-picker.component.common';
import { ISO_MASK, formatDate, getCurrentYear, readDate } from './dates';

/** The day as a text, which opens the calendar of the phone. */
@Component({
  selector: 'app-date-picker-cmp',
  imports: [LabelledQuestionComponent, PickerFieldComponent],
  template: `
    <app-labelled-question
      [questionForm]="questionForm"
      [question]="question"
      [isField]="!isTouched"
    >
      <app-picker-field
        type="date"
        [questionForm]="questionForm"
        [question]="question"
        [text]="getText('dd/mm/yyyy')"
        [start]="getText('yyyy-mm-dd')"
        [min]="minDate"
        [max]="maxDate"
        [automationText]="'at' + question.key"
        (picked)="takeDate($event)"
        (failed)="tellFailure($event)"
      />
    </app-labelled-question>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DatePickerComponent extends DatePickerCommonComponent implements OnInit {
  /**
   * Static, so it can be reached without an instance: even a question that is hidden by its
   * condition holds today.
   */
  static readonly Answer = DateAnswer;

  ngOnInit(): void {
    this.defineMinMaxDates();
  }

  defineMinMaxDates(): void {
    const { minDate, maxDate } = this.question;
    this.minDate = getBound(minDate);
    // An empty string counts as unset too. "none" is kept and ends as '', no bound. minDate has no
    // such fallback.
    this.maxDate = getBound(maxDate || 'now');
  }

  /** What can't be read as a date is shown as it is stored. */
  protected getText(mask: string): string {
    const { value } = this.questionForm;
    // With saveFormat dd/mm/yyyy, "05/03/2024" gives "2024-03-05" for the mask yyyy-mm-dd.
    // "unknown" comes back as it is, and null as ''.
    const date = readDate(value, this.question.saveFormat);
    return date ? formatDate(date, mask) : String(value ?? '');
  }

  protected tellFailure(error: unknown): void {
    console.error(`Error during picking date ${String(error)}`);
  }
}

/** Only these two bound the calendar of a phone. */
function getBound(bound: string | null): string {
  switch (bound) {
    case 'now':
      return formatDate(new Date(), ISO_MASK);
    case 'current-year':
      return formatDate(getCurrentYear(), ISO_MASK);
    default:
      // Null, "none" and even a written date end here, without a bound.
      return '';
  }
}
