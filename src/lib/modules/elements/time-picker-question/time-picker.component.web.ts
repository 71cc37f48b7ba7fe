/*
 * Lets the browser's own time field edit the answer. `fieldTime` turns the stored text into the
 * form that the field accepts, and `takeTime` writes a picked time back into the form. Leaving the
 * field calls `touchWhenLeft`, after which a missing answer can be reported.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { LabelledQuestionComponent } from '#lib/elements/framework/question/labelled-question.component';
import { PickedFieldDirective } from '#lib/elements/framework/question/picked-field.directive';
import { touchWhenLeft } from '#lib/elements/framework/question/touch-when-left';
import { TimePickerCommonComponent } from './time-picker.component.common';

/** The browser's own time field. */
@Component({
  selector: 'app-time-picker-cmp',
  imports: [LabelledQuestionComponent, PickedFieldDirective],
  template: `
    <app-labelled-question
      [questionForm]="questionForm"
      [question]="question"
      [isField]="!isTouched"
    >
      <span class="input-group">
        <input
          type="time"
          class="form-control"
          [questionForm]="questionForm"
          [question]="question"
          [pickedValue]="fieldTime"
          [id]="question.key"
          [disabled]="questionForm.disabled"
          (picked)="takeTime($event)"
          (blur)="touchWhenLeft(questionForm)"
        />
      </span>
    </app-labelled-question>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TimePickerComponent extends TimePickerCommonComponent {
  /**
   * Makes the imported function reachable from the template, which sees only members of the class.
   */
  protected readonly touchWhenLeft = touchWhenLeft;
}
