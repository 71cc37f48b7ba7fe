import { Directive } from '@angular/core';
import { IS_TOUCHED } from '#lib/elements/framework/question/is-touched';
import { SettledQuestionAbstract } from '#lib/elements/framework/question/settled-question-abstract';
import type { TimePickerDefinition } from './time-picker.definition';

/** What a time question does in both builds. */
@Directive()
export abstract class TimePickerCommonComponent extends SettledQuestionAbstract<TimePickerDefinition> {
  protected readonly isTouched = IS_TOUCHED;

  /** The time as the browser's own field takes it: "7:05" has to be "07:05". Empty for other texts. */
  protected get fieldTime(): string {
    const [, hour, minutes] =
      /^(\d{1,2})(:\d{2}(?::\d{2})?)$/.exec(String(this.questionForm.value)) ?? [];
    return hour ? hour.padStart(2, '0') + minutes : '';
  }

  protected takeTime(text: string): void {
    this.questionForm.markAsDirty();
    this.questionForm.setValue(text);
  }
}
