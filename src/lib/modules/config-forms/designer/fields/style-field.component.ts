import {
  ChangeDetectionStrategy,
  Component,
  EventEmitter,
  Input,
  Output,
  inject,
} from '@angular/core';
import { DialogStyleComponent } from '#lib/config-forms/designer/dialogs/style/dialog-style.component';
import type {
  StyleDialogData,
  StyleDialogResult,
} from '#lib/config-forms/designer/dialogs/style/dialog-style.component';
import { StyleClassesService } from '#lib/config-management/online/style-classes.service';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { FormInHand } from './form-in-hand';

/** Shows the style classes of a piece. Its dialog edits them, and is saved at once. */
@Component({
  selector: 'app-style-field',
  template: `
    <input class="mono" readonly [id]="id" [value]="value ?? ''" [title]="value ?? ''" />
    <button type="button" (click)="openModal()">Style</button>
  `,
  host: { '[attr.id]': 'null', '[class.locked]': 'isDisabled' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class StyleFieldComponent {
  @Input({ required: true }) id!: string;
  /** The names of the classes, separated by blanks. */
  @Input() value?: string | null;
  /** Whether the value comes from elsewhere. The classes can be edited all the same. */
  @Input() isDisabled = false;
  @Output() readonly valueChange = new EventEmitter<string>();

  private readonly overlays = inject(OverlayService);
  private readonly classes = inject(StyleClassesService);
  private readonly form = inject(FormInHand, { optional: true });

  protected openModal(): void {
    const data = { style: this.value ?? '', css: this.classes.all };
    this.overlays
      .open<StyleDialogData, StyleDialogResult>(DialogStyleComponent, {
        data,
        label: 'Modification des class css',
        width: '1200px',
        isDismissable: false,
      })
      .closed.subscribe((result) => {
        if (result) {
          this.classes.change(result.css);
          this.valueChange.emit(result.stylesStr);
          (this.form ?? this.classes).saveWithStyles();
        }
      });
  }
}
