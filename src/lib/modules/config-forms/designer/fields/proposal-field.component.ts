import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { MatAutocomplete, MatAutocompleteTrigger, MatOption } from '@angular/material/autocomplete';

/** A text that is typed, or taken from a list that gets shorter meanwhile. */
@Component({
  selector: 'app-proposal-field',
  imports: [MatAutocomplete, MatAutocompleteTrigger, MatOption],
  template: `
    <input
      #input
      class="mono"
      autocomplete="off"
      spellcheck="false"
      [value]="value"
      [placeholder]="label"
      [attr.aria-label]="label"
      [matAutocomplete]="list"
      (input)="valueChange.emit($any($event.target).value)"
    />
    <mat-autocomplete
      #list
      [autoActiveFirstOption]="takesFirst"
      [hideSingleSelectionIndicator]="true"
      (optionSelected)="chosen.emit($event.option.value); input.select()"
    >
      @for (choice of matching; track choice) {
        <mat-option [value]="choice">{{ choice }}</mat-option>
      } @empty {
        @if (otherwise) {
          <mat-option [value]="value">{{ otherwise }}</mat-option>
        }
      }
    </mat-autocomplete>
  `,
  host: { class: 'field' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ProposalFieldComponent {
  @Input({ required: true }) label!: string;
  @Input({ required: true }) choices!: readonly string[];
  @Input() value = '';
  /** Whether Enter takes the first proposal. */
  @Input() takesFirst = false;
  /** What to say when nothing matches. Choosing it takes the text as it is. */
  @Input() otherwise = '';
  /** Emits what is typed. */
  @Output() readonly valueChange = new EventEmitter<string>();
  @Output() readonly chosen = new EventEmitter<string>();

  protected get matching(): string[] {
    const beginning = this.value.toLowerCase();
    return this.choices.filter((choice) => choice.toLowerCase().startsWith(beginning));
  }
}
