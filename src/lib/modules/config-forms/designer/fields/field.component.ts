import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import type { FieldDefinition } from '#lib/config-forms/designer/form/form-definition';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';
import { ChoiceFieldComponent } from './choice-field.component';
import { StyleFieldComponent } from './style-field.component';
import { TextFieldComponent } from './text-field.component';
import { TickFieldComponent } from './tick-field.component';
import { TranslationFieldComponent } from './translation-field.component';

let fieldCount = 0;

/** A line of a form: the label of a property, its control, and a mark while it is not saved. */
@Component({
  selector: 'app-field',
  imports: [
    ChoiceFieldComponent,
    StyleFieldComponent,
    TextFieldComponent,
    TickFieldComponent,
    TranslationFieldComponent,
  ],
  template: `
    <label [for]="id">
      {{ field.label }}
      @if (field.help) {
        <span class="q" [title]="field.help" [attr.aria-label]="field.help" role="img">?</span>
      }
    </label>
    @switch (field.kind) {
      @case ('choice') {
        <app-choice-field class="field" [id]="id" [piece]="piece" [field]="field" />
      }
      @case ('tick') {
        <app-tick-field [id]="id" [piece]="piece" [field]="field" />
      }
      @case ('style') {
        <app-style-field
          class="field"
          [id]="id"
          [value]="$any(piece.read(field.property))"
          (valueChange)="piece.write(field.property, $event)"
        />
      }
      @case ('translation') {
        <app-translation-field
          class="field"
          [id]="id"
          [value]="$any(piece.read(field.property))"
          (valueChange)="piece.write(field.property, $event)"
        />
      }
      @default {
        <app-text-field class="field" [id]="id" [piece]="piece" [field]="field" />
      }
    }
  `,
  host: { class: 'row', '[class.is-changed]': 'piece.isChanged(field.property)' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class FieldComponent {
  @Input({ required: true }) piece!: OpenPiece;
  @Input({ required: true }) field!: FieldDefinition;

  /** A property may stand in several fields. */
  protected readonly id = `field-${fieldCount++}`;
}
