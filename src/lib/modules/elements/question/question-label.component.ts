import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { getPartId } from './part-id';
import type { QuestionDefinitionAbstract } from './question-definition-abstract';
import { QuestionLabelDirective } from './question-label.directive';

/** The label of a question. */
@Component({
  selector: 'app-question-label-cmp',
  template: '',
  hostDirectives: [{ directive: QuestionLabelDirective, inputs: ['appQuestionLabel: question'] }],
  host: {
    '[id]': "getPartId(questionForm, 'label')",
    '[class]':
      'question.displayError(questionForm) ? question.labelStyleError : question.labelStyle',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuestionLabelComponent {
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;

  protected readonly getPartId = getPartId;
}
