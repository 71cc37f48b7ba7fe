/*
 * Shows the stored time as text and passes the clock a start value derived from it. A picked time
 * goes through `takeTime` of the common class, which marks the form control as changed and stores
 * the text. With "7:05" stored, the text stays "7:05" while the clock starts at "07:05".
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { LabelledQuestionComponent } from '#lib/elements/framework/question/labelled-question.component';
import { PickerFieldComponent } from '#lib/elements/framework/question/picker-field.component';
import { TimePickerCommonComponent } from './time-picker.component.common';

/** The time as a text, which opens the clock of the phone. Seconds that are stored stay out of it. */
@Component({
  selector: 'app-time-picker-cmp',
  imports: [LabelledQuestionComponent, PickerFieldComponent],
  template: `
    <app-labelled-question
      [questionForm]="questionForm"
      [question]="question"
      [isField]="!isTouched"
    >
      <app-picker-field
        type="time"
        [questionForm]="questionForm"
        [question]="question"
        [text]="questionForm.value ?? ''"
        [start]="fieldTime.slice(0, 5)"
        (picked)="takeTime($event)"
        (failed)="tellFailure($event)"
      />
    </app-labelled-question>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimePickerComponent extends TimePickerCommonComponent {
  /**
   * A failure is only logged: the form keeps the time that it had.
   */
  protected tellFailure(error: unknown): void {
    console.error('TimePickerComponent error :', error);
  }
}
