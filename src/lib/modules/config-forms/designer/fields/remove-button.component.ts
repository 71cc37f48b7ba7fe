import { ChangeDetectionStrategy, Component, Input } from '@angular/core';

/** The cross that takes an item out of its list. */
@Component({
  selector: 'button[app-remove]',
  template: '<i class="i i-clear"></i>',
  host: {
    class: 'btn icon warn',
    type: 'button',
    title: 'Supprimer',
    '[attr.aria-label]': "'Supprimer ' + itemName",
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class RemoveButtonComponent {
  @Input({ required: true }) itemName!: string | number;
}
