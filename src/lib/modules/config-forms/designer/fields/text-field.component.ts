import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { FieldDefinition } from '#lib/config-forms/designer/form/form-definition';

/** Edits a text, a number as it is typed, or names parted by commas. */
@Component({
  selector: 'app-text-field',
  template: `
    @if (field.kind === 'lines' || field.kind === 'code') {
      <textarea
        #area
        rows="1"
        autocomplete="off"
        [id]="id"
        [class.mono]="field.kind === 'code'"
        [disabled]="isDisabled"
        [placeholder]="field.placeholder ?? ''"
        [spellcheck]="field.kind !== 'code'"
        [value]="text"
        (input)="write(area.value)"
        (keydown.enter)="submit($event)"
      ></textarea>
    } @else {
      <input
        #input
        autocomplete="off"
        [id]="id"
        [type]="type"
        [disabled]="isDisabled"
        [placeholder]="field.placeholder ?? ''"
        [value]="text"
        (input)="write(input.value)"
      />
    }
  `,
  host: { '[attr.id]': 'null' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TextFieldComponent {
  @Input({ required: true }) id!: string;
  @Input({ required: true }) value!: unknown;
  @Input({ required: true }) field!: FieldDefinition;
  @Input() isDisabled = false;
  @Output() readonly valueChange = new EventEmitter<unknown>();

  /** What stands in the field while names are typed: a comma at the end names nobody yet. */
  private typedNames = '';

  protected get text(): string {
    if (!Array.isArray(this.value)) {
      return String(this.value ?? '');
    }
    const text = this.value.join(', ');
    return toNames(this.typedNames).join(', ') === text ? this.typedNames : text;
  }

  protected get type(): string {
    const types: Partial<Record<string, string>> = { number: 'number', secret: 'password' };
    return types[this.field.kind] ?? 'text';
  }

  protected write(text: string): void {
    this.typedNames = text;
    this.valueChange.emit(this.field.kind === 'names' ? toNames(text) : text);
  }

  /** An expression is one line to its reader, however many it takes on the screen. */
  protected submit(event: Event): void {
    const area = event.target as HTMLTextAreaElement;
    if (this.field.kind === 'code' && !(event as KeyboardEvent).shiftKey) {
      event.preventDefault();
      area.form?.requestSubmit();
    }
  }
}

function toNames(text: string): string[] {
  const names = text.split(',').map((name) => name.trim());
  return names.filter(Boolean);
}
