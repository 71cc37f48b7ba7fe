/*
 * Shows the id of the edited part, with its order and grid place if it has them, and copies the
 * piece as JSON. The getters read from the part at each access, so nothing is cached here.
 */
import { ChangeDetectionStrategy, Component, Input } from '@angular/core';
import { ClipboardCopy } from '#lib/config-forms/designer/clipboard/clipboard-copy';
import type { EditedPart } from './edited-part';
import { getStored } from './follow-origin';
import { findCurrent } from './open-piece';

/** Says which piece a form is about. */
@Component({
  selector: 'app-identity',
  template: `
    <span class="label">ID</span>
    <span class="mono cut grow" [title]="part.id">{{ part.id }}</span>
    @if (order !== null && order !== undefined) {
      <span class="label">Ordre</span>
      <span class="mono">{{ order }}</span>
    }
    @if (row || column) {
      <span class="label">Row</span>
      <span class="mono">{{ row }}</span>
      <span class="label">Column</span>
      <span class="mono">{{ column }}</span>
    }
    <button class="btn text" type="button" (click)="copyToClipboard()">copier JSON</button>
  `,
  host: { class: 'identity' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class IdentityComponent {
  @Input({ required: true }) part!: EditedPart;

  /**
   * An order of 0 is still shown, as the template hides only null and undefined, whereas row and
   * column both vanish when both are 0.
   */
  protected get order(): unknown {
    return this.part.read('order');
  }

  protected get row(): unknown {
    return this.part.read('row');
  }

  protected get column(): unknown {
    return this.part.read('col');
  }

  protected copyToClipboard(): void {
    // `findCurrent` may yield nothing; then the values in the form are turned into their storable
    // shape and copied instead.
    ClipboardCopy.copy(JSON.stringify(findCurrent(this.part) ?? getStored(this.part)));
  }
}
