/*
 * Shows a date question as the browser's native date input. The form's value is read by the
 * question's save format and handed to the input as ISO text, while a picked day goes back through
 * the inherited takeDate. The bounds are worked out once, on init, so they don't follow later
 * changes of the question or the clock.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import type { OnInit } from '@angular/core';
import { LabelledQuestionComponent } from '#lib/elements/framework/question/labelled-question.component';
import { PickedFieldDirective } from '#lib/elements/framework/question/picked-field.directive';
import { DatePickerCommonComponent } from './date-picker.component.common';
import { ISO_MASK, formatDate, getCurrentYear, readDate } from './dates';

/**
 * Built from local parts because formatDate reads local parts; parsing "1938-01-01" would give
 * midnight UTC, which is still 1937 west of Greenwich.
 */
const EARLIEST = new Date(1938, 0, 1);

/** The browser's own date field. */
@Component({
  selector: 'app-date-picker-cmp',
  imports: [LabelledQuestionComponent, PickedFieldDirective],
  template: `
    <app-labelled-question
      [questionForm]="questionForm"
      [question]="question"
      [isField]="!isTouched"
    >
      <input
        type="date"
        class="form-control"
        [questionForm]="questionForm"
        [question]="question"
        [pickedValue]="shownDate"
        [id]="question.key"
        [min]="minDate"
        [max]="maxDate"
        [attr.automationText]="'at' + question.key"
        (picked)="takeDate($event)"
      />
    </app-labelled-question>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DatePickerComponent extends DatePickerCommonComponent implements OnInit {
  ngOnInit(): void {
    const { minDate, maxDate } = this.question;
    // In June 2024 this gives 2027-01-01, but in January 2024 only 2026-01-01, as getCurrentYear
    // still answers 2023 then.
    const latest = new Date(getCurrentYear().getFullYear() + 3, 0, 1);
    this.minDate = this.setDate(minDate, EARLIEST);
    this.maxDate = this.setDate(maxDate, latest);
  }

  protected get shownDate(): string {
    const date = readDate(this.questionForm.value, this.question.saveFormat);
    return date ? formatDate(date, ISO_MASK) : '';
  }

  /** The bound as the field takes it, empty when it can't be read as a day. */
  private setDate(bound: string | null, byDefault: Date): string {
    const named: Record<string, Date> = { now: new Date(), 'current-year': getCurrentYear() };
    // A missing bound takes the default, but an unreadable one such as "soon" ends as an empty
    // text, which leaves that side of the input unlimited.
    const date = bound ? (named[bound] ?? readDate(bound, ISO_MASK)) : byDefault;
    return date ? formatDate(date, ISO_MASK) : '';
  }
}
