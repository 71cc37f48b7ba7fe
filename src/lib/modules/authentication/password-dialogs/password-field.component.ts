/*
 * Renders one labelled input that shows the value handed in and emits its whole text on each input
 * event. The parent keeps the text; the field itself stores nothing.
 */
import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  Output,
  ViewChild,
} from '@angular/core';
import type { AfterViewInit, ElementRef } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';

/** A text that a password dialog asks for. */
@Component({
  selector: 'app-password-field',
  imports: [TranslatePipe],
  template: `
    <input
      #field
      [type]="kind === 'one-time-code' ? 'text' : 'password'"
      [autocomplete]="kind"
      [placeholder]="label | translate"
      [attr.aria-label]="label | translate"
      [attr.aria-describedby]="hint && kind"
      [value]="value ?? ''"
      (input)="valueChange.emit(field.value)"
    />
    @if (hint) {
      <small [id]="kind">{{ hint | translate }}</small>
    }
  `,
  styleUrl: './password-field.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PasswordFieldComponent implements AfterViewInit {
  /**
   * Also serves as the autocomplete value and as the id of the hint, so two fields of one kind in
   * a document would share an id.
   */
  @Input({ required: true }) kind!: 'one-time-code' | 'current-password' | 'new-password';
  @Input({ required: true }) label!: string;
  @Input() hint?: string;
  @Input() isFirst = false;
  /**
   * Undefined is shown as empty but not emitted, so the parent's key stays absent until somebody
   * types.
   */
  @Input() value?: string;
  /**
   * The two-way binding [(value)] depends on this name.
   */
  @Output() readonly valueChange = new EventEmitter<string>();

  @ViewChild('field') private field?: ElementRef<HTMLInputElement>;

  /**
   * Reads isFirst once; a later change moves no focus.
   */
  ngAfterViewInit(): void {
    if (this.isFirst) {
      // The dialog opens in this turn, and takes the focus then.
      setTimeout(() => this.field?.nativeElement.focus());
    }
  }
}
