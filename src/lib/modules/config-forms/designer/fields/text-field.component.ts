/*
 * Turns the value of a property into text for a textarea or an input, and emits each keystroke
 * back as text or as a list of names. The kind of the field and its proposals decide which control
 * is drawn. Nothing is written to the part here: it is only asked for proposals, and the new value
 * comes back through the input once the parent has taken it.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { EditedPart } from '#lib/config-forms/designer/form/edited-part';
import type { FieldDefinition } from '#lib/config-forms/designer/form/form-definition';

/** Edits a text, a number as it is typed, or names parted by commas. */
@Component({
  selector: 'app-text-field',
  template: `
    @if (isLong) {
      <textarea
        #area
        rows="1"
        autocomplete="off"
        [id]="id"
        [class.mono]="field.kind !== 'lines'"
        [class.style-sheet]="field.kind === 'css'"
        [disabled]="isDisabled"
        [placeholder]="field.placeholder ?? ''"
        [spellcheck]="field.kind === 'lines'"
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
        [class.mono]="field.kind === 'code'"
        [attr.list]="field.proposals ? id + '-list' : null"
        [disabled]="isDisabled"
        [placeholder]="field.placeholder ?? ''"
        [value]="text"
        (focus)="readProposals()"
        (input)="write(input.value)"
      />
      @if (field.proposals) {
        <datalist [id]="id + '-list'">
          @for (proposal of proposals; track proposal) {
            <option [value]="proposal"></option>
          }
        </datalist>
      }
    }
  `,
  host: { '[attr.id]': 'null' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TextFieldComponent {
  @Input({ required: true }) id!: string;
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) value!: unknown;
  @Input({ required: true }) field!: FieldDefinition;
  @Input() isDisabled = false;
  @Output() readonly valueChange = new EventEmitter<unknown>();

  protected proposals: readonly string[] = [];
  /** What stands in the field while names are typed: a comma at the end names nobody yet. */
  private typedNames = '';

  protected get text(): string {
    if (!Array.isArray(this.value)) {
      return String(this.value ?? '');
    }
    const text = this.value.join(', ');
    // The typed text stays as long as it gives the same names. After "a, " the value is ['a'],
    // which reads "a"; showing that would swallow the comma before a second name could follow.
    // When the value changes from outside to ['b'], the two differ and "b" is shown.
    return toNames(this.typedNames).join(', ') === text ? this.typedNames : text;
  }

  /** Names are short, and only a line can propose some. */
  protected get isLong(): boolean {
    const { kind, proposals } = this.field;
    // A datalist works with an input only, so code that has proposals is edited in a single line.
    return !proposals && ['lines', 'code', 'css'].includes(kind);
  }

  protected get type(): string {
    const types: Partial<Record<string, string>> = { number: 'number', secret: 'password' };
    return types[this.field.kind] ?? 'text';
  }

  protected readProposals(): void {
    const { proposals } = this.field;
    // Asked at each focus, since the answer may depend on values that were edited since the last
    // one.
    this.proposals = proposals ? this.part.ask(proposals) : [];
  }

  protected write(text: string): void {
    this.typedNames = text;
    // A number leaves as text too, so "12" is emitted rather than 12.
    this.valueChange.emit(this.field.kind === 'names' ? toNames(text) : text);
  }

  /** An expression is one line to its reader, however many it takes on the screen. */
  protected submit(event: Event): void {
    const area = event.target as HTMLTextAreaElement;
    // In the other long kinds, and with Shift, Enter breaks the line as usual.
    if (this.field.kind === 'code' && !(event as KeyboardEvent).shiftKey) {
      event.preventDefault();
      area.form?.requestSubmit();
    }
  }
}

function toNames(text: string): string[] {
  const names = text.split(',').map((name) => name.trim());
  // Drops what is blank between commas: "a,, b " gives ['a', 'b'].
  return names.filter(Boolean);
}
