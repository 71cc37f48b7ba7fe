/*
 * Renders the translated label of a question, with a star when an answer is required. Its class
 * switches to labelStyleError for as long as the question wants the error of its control
 * displayed.
 */
import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { getLabelText } from './label-text';
import type { QuestionDefinitionAbstract } from './question-definition-abstract';

/** The label of a question. */
@Component({
  selector: 'app-question-label-cmp',
  template: '{{ getLabelText(question, translator) }}',
  host: {
    '[class]':
      'question.displayError(questionForm) ? question.labelStyleError : question.labelStyle',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuestionLabelComponent {
  /**
   * Decides on the class alone, the text does not depend on it.
   */
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;

  protected readonly translator = inject(TextTranslatorService);
  /**
   * A template sees only members of its component, so the imported function needs a field.
   */
  protected readonly getLabelText = getLabelText;
}
