import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

export interface DialogChoiceData {
  title: string;
  dialogChoicesLabels: string[];
  /** Without it, only leaving the dialog takes no choice. */
  cancelButtonText?: string | null;
}

/** Lets the user choose a label, and closes with its index. */
@Component({
  selector: 'app-dialog-choice-cmp',
  templateUrl: './dialog-choice.component.html',
  styleUrl: './dialog-choice.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogChoiceComponent {
  protected readonly overlayRef = inject<OverlayRef<DialogChoiceData, number>>(OverlayRef);

  protected onSelet(index: number): void {
    console.log(`select ${index}`);
    this.overlayRef.close(index);
  }
}
