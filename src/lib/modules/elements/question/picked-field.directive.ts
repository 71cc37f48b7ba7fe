import { Directive, ElementRef, Input, inject } from '@angular/core';
import type { DoCheck } from '@angular/core';
import type { AbstractControl } from '@angular/forms';
import { getErrorsId } from './errors-id';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';

/** A field in which the browser lets the user pick an answer, such as a date. */
@Directive({
  selector: 'input[pickedValue]',
  host: {
    '[attr.aria-invalid]': 'showsErrors || null',
    '[attr.aria-describedby]': 'showsErrors ? getErrorsId(questionForm) : null',
  },
})
export class PickedFieldDirective implements DoCheck {
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
  /** Null leaves the field as it is. */
  @Input({ required: true }) pickedValue!: string | null;

  protected readonly getErrorsId = getErrorsId;
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;

  /** Writing again what stands there would disturb the part that the user is about to type. */
  ngDoCheck(): void {
    if (this.pickedValue !== null && this.field.value !== this.pickedValue) {
      this.field.value = this.pickedValue;
    }
  }

  protected get showsErrors(): boolean {
    return this.question.displayError(this.questionForm);
  }
}
