/*
 * Draws a checkbox for a property of a part that has an origin, ticked while the part says that
 * the property follows it. A change only emits the new state and writes nothing to the part, so
 * whoever listens has to tie the property or set it free.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { EditedPart } from '#lib/config-forms/designer/form/edited-part';

/** Ties a property to the origin of its piece. Shown where there is one. */
@Component({
  selector: 'app-parent-box',
  template: `
    @if (part.inheritData.origin) {
      <input
        #box
        type="checkbox"
        class="parent"
        [attr.aria-label]="name"
        [title]="help"
        [checked]="part.follows(property)"
        (change)="toggled.emit(box.checked)"
      />
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ParentBoxComponent {
  @Input({ required: true }) part!: EditedPart;
  @Input({ required: true }) property!: string;
  /**
   * True asks for the value of the origin, false for an independent one.
   */
  @Output() readonly toggled = new EventEmitter<boolean>();

  protected get name(): string {
    return `Suit l'origine : ${this.property}`;
  }

  protected readonly help =
    "Si coché, reprend la valeur de l'élément partent (quand le partent est mis à jour, ce champ le sera également)\n" +
    "Si décoché, la valeur devient indépendante de celle de l'origin";
}
