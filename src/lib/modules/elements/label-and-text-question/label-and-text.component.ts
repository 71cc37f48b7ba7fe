/*
 * Shows a text question as a field under its label, for web and phone alike. One platform flag,
 * read from the configuration when the component is made, decides both the style names of the
 * field and whether the question's keyboard type matters. What the question itself holds comes
 * through the base class.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { ErrorDisplayComponent } from '#lib/elements/framework/question/error-display.component';
import { QuestionContainerComponent } from '#lib/elements/framework/question/question-container.component';
import { QuestionLabelComponent } from '#lib/elements/framework/question/question-label.component';
import { SettledQuestionAbstract } from '#lib/elements/framework/question/settled-question-abstract';
import { TextFieldDirective } from '#lib/elements/framework/question/text-field.directive';
import { Config } from '#lib/shared/config';
import type { LabelAndTextQuestion } from './label-and-text-question.definition';

/** The `inputmode` of each keyboard type but the usual one. */
const INPUT_MODES: Record<string, string | undefined> = {
  datetime: 'tel',
  number: 'decimal',
  url: 'url',
  email: 'email',
  phone: 'tel',
};

/** A text field under its label. */
@Component({
  selector: 'app-label-and-text-cmp',
  imports: [
    ErrorDisplayComponent,
    QuestionContainerComponent,
    QuestionLabelComponent,
    TextFieldDirective,
  ],
  templateUrl: './label-and-text.component.html',
  styleUrl: '../framework/question/growing-field.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabelAndTextComponent extends SettledQuestionAbstract<LabelAndTextQuestion> {
  protected readonly isPhone = Config.IS_MOBILE_NATIVE;

  /**
   * The platform's names come first and the question's own follow. A missing `textStyle` adds only
   * a trailing space, not the word "null".
   */
  protected get textStyle(): string {
    const platformStyle = this.isPhone ? 'input input-border mat-text-field' : 'default-input';
    return `${platformStyle} ${this.question.textStyle ?? ''}`;
  }

  /**
   * On a phone 'number' gives 'decimal', while 'default' has no entry and gives null. In a browser
   * the result is null for every type.
   */
  protected get inputMode(): string | null {
    return (this.isPhone && INPUT_MODES[this.question.keyboardType]) || null;
  }
}
