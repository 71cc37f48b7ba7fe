/*
 * Writes the label's text and class straight onto its host element through bindings. The text
 * comes from getLabelText, and the class changes to labelStyleError for as long as the question's
 * displayError holds for the control.
 */
import { Directive, Input, inject } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { TextTranslatorService } from '#lib/elements/framework/text-translator.service';
import { getLabelText } from './label-text';

/** The label of a question. It needs no view of its own. */
@Directive({
  selector: 'app-question-label-cmp',
  host: {
    '[textContent]': 'getLabelText(question, translator)',
    '[class]':
      'question.displayError(questionForm) ? question.labelStyleError : question.labelStyle',
  },
})
export class QuestionLabelComponent {
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;

  protected readonly translator = inject(TextTranslatorService);
  /**
   * Host bindings see only members of the class, so the imported function needs a field.
   */
  protected readonly getLabelText = getLabelText;
}
