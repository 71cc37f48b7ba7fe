import { Directive, ElementRef, EventEmitter, Input, Output, inject } from '@angular/core';
import type { DoCheck, OnDestroy, OnInit } from '@angular/core';
import type { AbstractControl, ValidatorFn } from '@angular/forms';
import { getErrorsId } from './errors-id';
import { getLabelId } from './labelled-question.component';
import { awaitPressEnd } from './press-end';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';

/** By these names, a question tells its errors. */
type Fault = 'incomplete' | 'outOfBounds';

/**
 * A field in which the browser lets the user pick an answer, such as a date. It has no value while a part is
 * missing, or for a day that doesn't exist. That is no answer, and leaves the one before.
 */
@Directive({
  selector: 'input[pickedValue]',
  host: {
    '[attr.aria-labelledby]': 'getLabelId(questionForm)',
    '[attr.aria-invalid]': 'showsErrors || null',
    '[attr.aria-describedby]': 'showsErrors ? getErrorsId(questionForm) : null',
    '(input)': 'follow(true)',
    '(keyup)': 'follow(false)',
    '(blur)': 'leave()',
  },
})
export class PickedFieldDirective implements OnInit, DoCheck, OnDestroy {
  @Input({ required: true }) questionForm!: AbstractControl;
  @Input({ required: true }) question!: QuestionDefinitionAbstract;
  @Input({ required: true }) pickedValue!: string;
  /** Whether a day outside its bounds is refused: some pickers offer them all, and a key can type them. */
  @Input() keepsBounds = false;
  /** What the user has picked or typed, empty when he took the answer back. */
  @Output() readonly picked = new EventEmitter<string>();

  protected readonly getErrorsId = getErrorsId;
  protected readonly getLabelId = getLabelId;
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  private shownValue: string | null = null;
  private fault: Fault | null = null;
  /** The answer that stays while the field holds something that is none. */
  private refusal?: { kept: unknown; fault: Fault };
  private readonly tellRefusal: ValidatorFn = ({ value }) =>
    this.refusal && this.refusal.kept === value ? { [this.refusal.fault]: true } : null;

  ngOnInit(): void {
    this.questionForm.addValidators(this.tellRefusal);
  }

  /** Writing again what stands there would disturb the part that the user is about to type. */
  ngDoCheck(): void {
    const { field, pickedValue } = this;
    const isNew = pickedValue !== this.shownValue;
    this.shownValue = pickedValue;
    if (field.value !== pickedValue && (isNew || !this.findFault())) {
      field.value = pickedValue;
      this.fault = null;
      this.refusal = undefined;
    }
  }

  ngOnDestroy(): void {
    this.questionForm.removeValidators(this.tellRefusal);
    if (this.refusal) {
      this.questionForm.updateValueAndValidity({ emitEvent: false });
    }
  }

  protected get showsErrors(): boolean {
    return this.question.displayError(this.questionForm);
  }

  /** Keys tell what no browser does: that a first part has come, or that the last one has gone. */
  protected follow(hasNewValue: boolean): void {
    const { field, questionForm, fault: lastFault } = this;
    this.fault = this.findFault();
    if (!this.fault) {
      if (hasNewValue || lastFault) {
        this.refusal = undefined;
        this.picked.emit(field.value);
      }
    } else if (this.fault === 'outOfBounds') {
      this.refuse(this.fault);
    } else if (!lastFault) {
      // The answer is the same, but the form has something to lose.
      questionForm.parent?.markAsDirty();
      questionForm.updateValueAndValidity();
    }
  }

  protected leave(): void {
    this.follow(false);
    const { fault } = this;
    if (fault) {
      // At once: the pressed button has to know of it.
      awaitPressEnd().subscribe(() => this.refuse(fault));
    }
  }

  /** Why the field holds no answer. What the form gave is one, whatever the bounds. */
  private findFault(): Fault | null {
    const { validity, value } = this.field;
    if (validity.badInput) {
      return 'incomplete';
    }
    const isOutside = validity.rangeUnderflow || validity.rangeOverflow;
    return this.keepsBounds && isOutside && value !== this.pickedValue ? 'outOfBounds' : null;
  }

  private refuse(fault: Fault): void {
    const { questionForm } = this;
    this.refusal = { kept: questionForm.value, fault };
    questionForm.markAsTouched();
    questionForm.markAsDirty();
    questionForm.updateValueAndValidity();
  }
}
