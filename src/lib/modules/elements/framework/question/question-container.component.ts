/*
 * Gives its host element the class in the question's containerStyle, and follows that value when
 * it changes. Without encapsulation the stylesheet isn't scoped to this component, so its rules
 * reach every matching element on the page, also those of the input inside.
 */
import { ChangeDetectionStrategy, Component, Input, ViewEncapsulation } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { ErrorDisplayComponent } from './error-display.component';

/** The frame that all kinds of questions draw around their input. */
@Component({
  selector: 'app-question-container-cmp',
  imports: [ErrorDisplayComponent],
  templateUrl: './question-container.component.html',
  styleUrl: './question-container.component.css',
  encapsulation: ViewEncapsulation.None,
  host: { '[class]': 'question.containerStyle' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class QuestionContainerComponent {
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
}
