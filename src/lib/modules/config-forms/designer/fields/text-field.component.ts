import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { FieldDefinition } from '#lib/config-forms/designer/form/form-definition';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';

/** Edits a text. */
@Component({
  selector: 'app-text-field',
  template: `
    <input
      [id]="id"
      [class.mono]="field.kind === 'code'"
      [value]="value"
      [spellcheck]="field.kind !== 'code'"
      autocomplete="off"
      (input)="write($event)"
    />
  `,
  host: { '[attr.id]': 'null' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TextFieldComponent {
  @Input({ required: true }) id!: string;
  @Input({ required: true }) piece!: OpenPiece;
  @Input({ required: true }) field!: FieldDefinition;

  protected get value(): string {
    return String(this.piece.read(this.field.property) ?? '');
  }

  protected write({ target }: Event): void {
    this.piece.write(this.field.property, (target as HTMLInputElement).value);
  }
}
