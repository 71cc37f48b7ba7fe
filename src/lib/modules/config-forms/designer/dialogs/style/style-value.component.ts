/*
 * Shows a value with an optional unit and reports what the user does with them, without storing
 * anything itself. While it follows another platform, both controls are disabled and just the
 * checkbox, if there is one, can free them. The parent has to write the emitted values back into
 * the inputs.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';

type Text = string | null | undefined;

/** What a class sets on one platform, with its unit, and whether it follows another platform. */
@Component({
  selector: 'app-style-value',
  template: `
    <span class="field" [class.locked]="follows">
      @if (source) {
        <input
          type="checkbox"
          class="parent"
          [attr.aria-label]="label + ', comme ' + source"
          [title]="'Comme ' + source"
          [checked]="follows"
          [disabled]="isBoxDisabled"
          (change)="followsChange.emit($any($event.target).checked)"
        />
      }
      <input
        class="mono"
        autocomplete="off"
        spellcheck="false"
        [attr.aria-label]="label"
        [value]="value ?? ''"
        [disabled]="!!follows"
        (input)="valueChange.emit($any($event.target).value); changed.emit()"
      />
    </span>
    @if (units) {
      <span class="field unit" [class.locked]="follows">
        <select
          aria-label="Unit"
          [disabled]="!!follows"
          (change)="unitChange.emit($any($event.target).value); changed.emit()"
        >
          @if (!units.includes(unit ?? '-')) {
            <option selected hidden></option>
          }
          @for (each of units; track each) {
            <option [value]="each" [selected]="each === unit">{{ each }}</option>
          }
        </select>
      </span>
    }
  `,
  styles: `
    :host {
      display: flex;
      gap: var(--s1);
      min-width: 0;
    }
    .field {
      flex: 1;
    }
    .unit {
      flex: none;
      width: 60px;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StyleValueComponent {
  @Input({ required: true }) label!: string;
  /**
   * Without a list there is no drop-down. A unit that isn't in the list shows as a blank entry
   * rather than as the first one.
   */
  @Input() units?: string[];
  /** The platform that this one may follow. */
  @Input() source = '';
  /**
   * Matters only with a source, since there is no checkbox otherwise.
   */
  @Input() isBoxDisabled = false;

  @Input({ required: true }) value: Text;
  /**
   * Emitted before changed, so that a parent that stores the value here already has it when it
   * reacts to changed.
   */
  @Output() readonly valueChange = new EventEmitter<string>();
  @Input({ required: true }) unit: Text;
  @Output() readonly unitChange = new EventEmitter<string>();
  @Input() follows? = false;
  /**
   * Comes without changed: a parent that must recompute values when the box is ticked has to do so
   * here.
   */
  @Output() readonly followsChange = new EventEmitter<boolean>();
  /** After a value or its unit was changed. */
  @Output() readonly changed = new EventEmitter<void>();
}
