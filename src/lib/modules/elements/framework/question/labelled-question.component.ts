import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { ErrorDisplayComponent } from './error-display.component';
import { getErrorsId } from './errors-id';
import { QuestionContainerComponent } from './question-container.component';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { QuestionLabelComponent } from './question-label.component';

/** The frame of a question with its label above the input, and its errors where they belong. */
@Component({
  selector: 'app-labelled-question',
  imports: [
    ErrorDisplayComponent,
    NgTemplateOutlet,
    QuestionContainerComponent,
    QuestionLabelComponent,
  ],
  templateUrl: './labelled-question.component.html',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class LabelledQuestionComponent {
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
  /** Whether the input is a single field, which a press on the label then reaches. */
  @Input() isField = true;

  protected readonly getLabelId = getLabelId;
}

/** By this id, inputs that are no single field refer to their label. */
export function getLabelId(control: AbstractControl): string {
  return `${getErrorsId(control)}-label`;
}
