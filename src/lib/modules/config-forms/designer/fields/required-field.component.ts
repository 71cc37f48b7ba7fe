import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import type { AfterViewInit, ElementRef } from '@angular/core';

/** A value that is offered while a field is filled in, and what it stands for. */
export interface Proposal {
  value: string;
  meaning: string;
}

let fieldCount = 0;

/** A text or a number that a dialog can't do without. It says so once the designer has left it empty. */
@Component({
  selector: 'app-required-field',
  template: `
    <label [for]="id">{{ label }}</label>
    <span class="field tall" [class.bad]="fault">
      <input
        #input
        autocomplete="off"
        [id]="id"
        [type]="type"
        step="any"
        [class.mono]="isCode"
        [value]="value ?? ''"
        [attr.list]="proposals.length > 0 ? id + '-list' : null"
        [attr.aria-invalid]="!!fault"
        [attr.aria-describedby]="fault ? id + '-fault' : null"
        (input)="take(input)"
        (blur)="isTouched = true"
      />
    </span>
    @if (proposals.length > 0) {
      <datalist [id]="id + '-list'">
        @for (proposal of proposals; track proposal.value) {
          <option [value]="proposal.value">{{ proposal.meaning }}</option>
        }
      </datalist>
    }
    @if (fault) {
      <p class="error" [id]="id + '-fault'">{{ fault }}</p>
    }
  `,
  host: { class: 'entry' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RequiredFieldComponent<Value extends string | number | null> implements AfterViewInit {
  @Input({ required: true }) label!: string;
  /** What is said of an empty field; nothing when absent. */
  @Input() message = '';
  @Input() type: 'text' | 'number' = 'text';
  /** A machine reads it. */
  @Input() isCode = false;
  /** Whether a dialog opens with the focus here. */
  @Input() isFirst = false;
  @Input() proposals: readonly Proposal[] = [];
  @Input({ required: true }) value!: Value;
  @Output() readonly valueChange = new EventEmitter<Value>();

  @ViewChild('input') private input?: ElementRef<HTMLInputElement>;
  protected readonly id = `required-field-${fieldCount++}`;
  protected isTouched = false;

  ngAfterViewInit(): void {
    if (this.isFirst) {
      // The dialog opens in this turn, and takes the focus then.
      setTimeout(() => this.input?.nativeElement.focus());
    }
  }

  protected get fault(): string {
    return this.isTouched && isMissing(this.value) ? this.message : '';
  }

  protected take({ value, valueAsNumber }: HTMLInputElement): void {
    this.isTouched = true;
    const isNumber = this.type === 'number';
    const typed = isNumber && Number.isNaN(valueAsNumber) ? null : valueAsNumber;
    this.valueChange.emit((isNumber ? typed : value) as Value);
  }
}

/** Zero and a blank are values. */
export function isMissing(value: unknown): boolean {
  return value === '' || value === null || value === undefined;
}
