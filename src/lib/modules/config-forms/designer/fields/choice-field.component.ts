/*
 * Shows the value that the edited part holds for a property and emits the one chosen instead. The
 * options carry labels only, so a selection is traced back to its value by position, which lets
 * values be objects or booleans as well as strings. Writing the value is left to the parent.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { Choice, FieldDefinition } from '#lib/config-forms/designer/form/form-definition';
import type { EditedPart } from '#lib/config-forms/designer/form/edited-part';

/** Offers a few values, which may be of any type. */
@Component({
  selector: 'app-choice-field',
  template: `
    <select [id]="id" [disabled]="isDisabled" (change)="choose($event)">
      @if (!isKnown) {
        <option selected>{{ value }}</option>
      }
      @for (choice of choices; track choice[0]) {
        <option [selected]="choice[1] === value">{{ choice[0] }}</option>
      }
    </select>
  `,
  host: { '[attr.id]': 'null' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ChoiceFieldComponent {
  @Input({ required: true }) id!: string;
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) field!: FieldDefinition;
  @Input() isDisabled = false;
  @Output() readonly valueChange = new EventEmitter<unknown>();

  protected get choices(): readonly Choice[] {
    const { choices = [] } = this.field;
    // Choices given as a function are worked out from the part at each reading, so they may change
    // with its other values.
    return typeof choices === 'function' ? this.part.ask(choices) : choices;
  }

  protected get value(): unknown {
    return this.part.read(this.field.property);
  }

  /** Older configurations hold values that nobody can choose any more. They stay until another is chosen. */
  protected get isKnown(): boolean {
    return this.choices.some(([, value]) => value === this.value);
  }

  protected choose({ target }: Event): void {
    const { selectedIndex } = target as HTMLSelectElement;
    // An unknown value occupies the first option and shifts the others: index 1 then means choice
    // 0. Index 0 gives -1, finds no choice and emits nothing.
    const choice = this.choices[selectedIndex - (this.isKnown ? 0 : 1)];
    if (choice) {
      this.valueChange.emit(choice[1]);
    }
  }
}
