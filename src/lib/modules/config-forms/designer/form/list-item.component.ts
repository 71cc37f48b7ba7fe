/*
 * Draws one item of a list, with its fields rendered by a template that the parent passes in. A
 * folded item shows a heading button and puts its fields below while open; a short one puts them
 * straight into the header. A dismissed item shows no fields in either form, but keeps its
 * projected buttons.
 */
import { NgTemplateOutlet } from '@angular/common';
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import type { TemplateRef } from '@angular/core';
import type { EditedPart } from './edited-part';
import type { FormItem } from './form-definition';

/** What draws the fields of a piece or record. */
export interface FormBody {
  /**
   * Angular hands this value to a template variable declared without a name, here the part to
   * edit.
   */
  $implicit: EditedPart;
  items: readonly FormItem[];
}

/** An item of a list: open in a line or two, or closed under a heading. Its buttons are its content. */
@Component({
  selector: 'article[app-list-item]',
  imports: [NgTemplateOutlet],
  template: `
    <header>
      @if (isFolded) {
        <button
          class="fold"
          type="button"
          [class.wide]="isWide"
          [attr.aria-expanded]="isOpen && !isDismissed"
          [disabled]="isDismissed"
          (click)="toggled.emit()"
        >
          {{ heading }}
        </button>
        <ng-content select="[summary]" />
      } @else if (isDismissed) {
        <span class="quiet grow">Not active</span>
      } @else {
        <div class="fields grow">
          <ng-container [ngTemplateOutlet]="body" [ngTemplateOutletContext]="context" />
        </div>
      }
      <ng-content />
    </header>
    <ng-content select=".inside" />
    @if (isFolded && isOpen && !isDismissed) {
      <div class="inside">
        <ng-container [ngTemplateOutlet]="body" [ngTemplateOutletContext]="context" />
      </div>
    }
  `,
  host: {
    '[class.folded]': 'isFolded',
    '[class.short]': '!isFolded',
    '[class.is-dismissed]': 'isDismissed',
    '[class.is-changed]': 'item.changeCount',
  },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ListItemComponent {
  @Input({ required: true }) item!: EditedPart;
  @Input({ required: true }) items!: readonly FormItem[];
  @Input({ required: true }) body!: TemplateRef<FormBody>;
  @Input({ required: true }) isFolded!: boolean;
  @Input() heading = '';
  /** Whether the heading takes the room that it needs. */
  @Input() isWide = false;
  /**
   * The parent owns this state: a click only emits toggled, and nothing opens until the parent
   * passes the new value back.
   */
  @Input() isOpen = false;
  @Output() readonly toggled = new EventEmitter<void>();

  /**
   * Read from the part on each check, so a change to the flag shows without a new input.
   */
  protected get isDismissed(): boolean {
    return !!this.item.read('isDismissed');
  }

  protected get context(): FormBody {
    return { $implicit: this.item, items: this.items };
  }
}
