/*
 * Shows a property of an open piece as a checkbox and writes each change straight into that piece,
 * with no output for a parent to handle.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { FieldDefinition } from '#lib/config-forms/designer/form/form-definition';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';

/** Edits a yes or no. */
@Component({
  selector: 'app-tick-field',
  template: `
    <input
      type="checkbox"
      class="box"
      [id]="id"
      [checked]="!!piece.read(field.property)"
      (change)="write($event)"
    />
  `,
  host: { '[attr.id]': 'null' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TickFieldComponent {
  @Input({ required: true }) id!: string;
  @Input({ required: true }) piece!: OpenPiece;
  @Input({ required: true }) field!: FieldDefinition;

  protected write({ target }: Event): void {
    // Unticking writes false, even where the property was missing before and showed as unticked.
    this.piece.write(this.field.property, (target as HTMLInputElement).checked);
  }
}
