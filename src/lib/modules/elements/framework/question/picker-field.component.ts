import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { FromCharCode } from '#lib/shared/pipes/from-char-code.pipe';
import { PickedFieldDirective } from './picked-field.directive';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';

/** An answer as a text, over which the browser's own field lies unseen: a press opens its calendar or clock. */
@Component({
  selector: 'app-picker-field',
  imports: [FromCharCode, PickedFieldDirective],
  templateUrl: './picker-field.component.html',
  styleUrl: './picker-field.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PickerFieldComponent {
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
  @Input({ required: true }) type!: 'date' | 'time';
  /** The answer as the user reads it. */
  @Input({ required: true }) text!: string;
  /** The answer as the picker takes it, by which it begins. */
  @Input({ required: true }) start!: string;
  /** The days that are offered; no limit when empty. */
  @Input() min = '';
  @Input() max = '';
  @Input() automationText?: string;

  /** What was picked, or an empty text when the answer was taken back. */
  @Output() readonly picked = new EventEmitter<string>();
  /** Why there is no picker. */
  @Output() readonly failed = new EventEmitter<unknown>();

  protected open(picker: HTMLInputElement): void {
    try {
      // A phone opens it anyway, a computer only at the icon.
      picker.showPicker();
    } catch (error) {
      this.failed.emit(error);
    }
  }
}
