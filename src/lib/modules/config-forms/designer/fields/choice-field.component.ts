import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { Choice, FieldDefinition } from '#lib/config-forms/designer/form/form-definition';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';

/** Offers a few values, which may be of any type. */
@Component({
  selector: 'app-choice-field',
  template: `
    <select [id]="id" (change)="write($event)">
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
  @Input({ required: true }) piece!: OpenPiece;
  @Input({ required: true }) field!: FieldDefinition;

  protected get choices(): readonly Choice[] {
    return this.field.choices ?? [];
  }

  protected get value(): unknown {
    return this.piece.read(this.field.property);
  }

  /** Older configurations hold values that nobody can choose any more. They stay until another is chosen. */
  protected get isKnown(): boolean {
    return this.choices.some(([, value]) => value === this.value);
  }

  protected write({ target }: Event): void {
    const { selectedIndex } = target as HTMLSelectElement;
    const choice = this.choices[selectedIndex - (this.isKnown ? 0 : 1)];
    if (choice) {
      this.piece.write(this.field.property, choice[1]);
    }
  }
}
