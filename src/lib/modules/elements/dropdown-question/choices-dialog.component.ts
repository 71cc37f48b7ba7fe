/*
 * Shows the items of a drop-down in a dialog where several can be ticked. The question, the items
 * and the current choice come in through the data of the overlay reference, whose second type
 * argument is the list of values given back on closing.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import type { DropDownItem } from './drop-down-item.service';
import type { DropdownQuestionDefinition } from './dropdown-question.definition';
import { TicksComponent } from './ticks.component';

export interface ChoicesDialogData {
  question: DropdownQuestionDefinition;
  items: DropDownItem[];
  choice: unknown[];
  isIos: boolean;
}

/** Lets the user of a phone choose several items, and closes with their values. */
@Component({
  selector: 'app-choices-dialog',
  imports: [TicksComponent, TranslatePipe],
  templateUrl: './choices-dialog.component.html',
  styleUrl: './choices-dialog.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class ChoicesDialogComponent {
  protected readonly overlayRef = inject<OverlayRef<ChoicesDialogData, unknown[]>>(OverlayRef);
  protected readonly question = this.overlayRef.data.question;
  protected readonly isIos = this.overlayRef.data.isIos;
  /**
   * Starts as the same array that the data holds, so replace it rather than change it in place if
   * the opener's list must stay as it was.
   */
  protected choice = this.overlayRef.data.choice;
}
