import { Directive, ElementRef, EventEmitter, Input, Output, inject } from '@angular/core';
import type { DoCheck, OnDestroy, OnInit } from '@angular/core';
import type { AbstractControl, ValidatorFn } from '@angular/forms';
import { getErrorsId } from './errors-id';
import { awaitPressEnd } from './press-end';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';

/**
 * A field in which the browser lets the user pick an answer, such as a date. It has no value while a part is
 * missing, or for a day that doesn't exist. That is no answer, and leaves the one before.
 */
@Directive({
  selector: 'input[pickedValue]',
  host: {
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
  /** Null leaves the field as it is. */
  @Input({ required: true }) pickedValue!: string | null;
  /** What the user has picked or typed, empty when he took the answer back. */
  @Output() readonly picked = new EventEmitter<string>();

  protected readonly getErrorsId = getErrorsId;
  private readonly field = inject<ElementRef<HTMLInputElement>>(ElementRef).nativeElement;
  private shownValue: string | null = null;
  /** Whether the field holds a part of an answer. */
  private isIncomplete = false;
  /** The answer that stays while the field holds a part of another one that was left. */
  private refusal?: { kept: unknown };
  private readonly refuseParts: ValidatorFn = ({ value }) =>
    this.refusal && this.refusal.kept === value ? { incomplete: true } : null;

  ngOnInit(): void {
    this.questionForm.addValidators(this.refuseParts);
  }

  /** Writing again what stands there would disturb the part that the user is about to type. */
  ngDoCheck(): void {
    const { field, pickedValue } = this;
    const isNew = pickedValue !== this.shownValue;
    this.shownValue = pickedValue;
    if (
      pickedValue !== null &&
      field.value !== pickedValue &&
      (isNew || !field.validity.badInput)
    ) {
      field.value = pickedValue;
      this.isIncomplete = false;
      this.refusal = undefined;
    }
  }

  ngOnDestroy(): void {
    this.questionForm.removeValidators(this.refuseParts);
    if (this.refusal) {
      this.questionForm.updateValueAndValidity({ emitEvent: false });
    }
  }

  protected get showsErrors(): boolean {
    return this.question.displayError(this.questionForm);
  }

  /** Keys tell what no browser does: that a first part has come, or that the last one has gone. */
  protected follow(hasNewValue: boolean): void {
    const { field, questionForm, isIncomplete: wasIncomplete } = this;
    this.isIncomplete = field.validity.badInput;
    if (!this.isIncomplete) {
      if (hasNewValue || wasIncomplete) {
        this.refusal = undefined;
        this.picked.emit(field.value);
      }
    } else if (!wasIncomplete) {
      // The answer is the same, but the form has something to lose.
      questionForm.parent?.markAsDirty();
      questionForm.updateValueAndValidity();
    }
  }

  protected leave(): void {
    this.follow(false);
    if (this.isIncomplete) {
      // At once: the pressed button has to know of it.
      awaitPressEnd().subscribe(() => this.refuse());
    }
  }

  private refuse(): void {
    const { questionForm } = this;
    this.refusal = { kept: questionForm.value };
    questionForm.markAsTouched();
    questionForm.markAsDirty();
    questionForm.updateValueAndValidity();
  }
}
