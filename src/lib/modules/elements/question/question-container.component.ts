/*
 * Frames the input of a question and puts the question's containerStyle on the host element as its
 * class. The error display is available to the template.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ErrorDisplayComponent } from './error-display.component';

/** The frame that all kinds of questions draw around their input. */
@Component({
  selector: 'app-question-container-cmp',
  imports: [ErrorDisplayComponent],
  templateUrl: './question-container.component.html',
  host: { '[class]': 'question.containerStyle' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuestionContainerComponent {
  @Input({ required: true }) questionForm!: AbstractControl;
  /**
   * The host class is read from it at each check, so it has to be there from the first one.
   */
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
}
