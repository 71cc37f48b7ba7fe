/*
 * Offers a delete and an edit button that only emit events without a value, so the parent has to
 * know the entry and do the work.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';

/** Ends the line of a list: its entry can be deleted or changed. */
@Component({
  selector: 'app-entry-buttons',
  template: `
    <button
      class="btn icon small warn"
      type="button"
      title="Supprimer"
      [attr.aria-label]="'Supprimer ' + name"
      (click)="remove.emit()"
    >
      <i class="i i-trash"></i>
    </button>
    <button
      class="btn icon small"
      type="button"
      title="Modifier"
      [attr.aria-label]="'Modifier ' + name"
      (click)="edit.emit()"
    >
      <i class="i i-edit"></i>
    </button>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class EntryButtonsComponent {
  /**
   * The buttons show only icons. With the name 'dev' the first is announced as 'Supprimer dev',
   * which tells the lines apart.
   */
  @Input({ required: true }) name!: string;
  @Output() readonly remove = new EventEmitter<void>();
  @Output() readonly edit = new EventEmitter<void>();
}
