import { ChangeDetectionStrategy, Component, Input, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import type { FieldDefinition } from '#lib/config-forms/designer/form/form-definition';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';

/** Edits a text. Beside a translation key stands what the user reads in its place. */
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
    @if (translated) {
      <span class="hint cut" [title]="translated">{{ translated }}</span>
    }
  `,
  host: { '[attr.id]': 'null' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class TextFieldComponent {
  @Input({ required: true }) id!: string;
  @Input({ required: true }) piece!: OpenPiece;
  @Input({ required: true }) field!: FieldDefinition;

  private readonly translations = inject(TranslateService);

  protected get value(): string {
    return String(this.piece.read(this.field.property) ?? '');
  }

  protected get translated(): string {
    const { value } = this;
    if (this.field.kind !== 'key' || !value) {
      return '';
    }
    const text: unknown = this.translations.instant(value);
    return typeof text === 'string' && text !== value ? text : '';
  }

  protected write({ target }: Event): void {
    this.piece.write(this.field.property, (target as HTMLInputElement).value);
  }
}
