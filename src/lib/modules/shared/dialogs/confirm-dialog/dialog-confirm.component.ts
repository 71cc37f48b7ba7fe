/*
 * Puts a question with a confirm button and, unless it is switched off, a cancel button. The data
 * comes in through the OverlayRef, the constructor fills in what the opener left out before the
 * template reads it, and both buttons answer through the same ref.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { DialogQuestionDirective } from '#lib/shared/dialogs/dialog-question.directive';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { InitialFocusDirective } from '#lib/shared/directives/initial-focus.directive';

export interface DialogConfirmData {
  /**
   * Absent or empty, no heading is drawn.
   */
  title?: string;
  message: string;
  confirmButtonText?: string;
  cancelButtonText?: string;
  displayCancel?: boolean;
  /** Who presses Enter at once does not agree. */
  hasFocusOnCancel?: boolean;
}

/** Asks the user to agree. Closes with true, or with an empty text when he does not. */
@Component({
  selector: 'app-dialog-confirm-cmp',
  imports: [DialogQuestionDirective, InitialFocusDirective],
  template: `
    @if (data.title) {
      <h2>{{ data.title }}</h2>
    }
    <p appDialogQuestion>{{ data.message }}</p>
    <div class="confirm-buttons">
      @if (data.displayCancel) {
        <button
          type="button"
          class="confirm-cancel"
          [appInitialFocus]="!!data.hasFocusOnCancel"
          (click)="overlayRef.close('')"
        >
          {{ data.cancelButtonText }}
        </button>
      }
      <button
        type="button"
        class="confirm-yes"
        [appInitialFocus]="!data.hasFocusOnCancel"
        (click)="overlayRef.close(true)"
      >
        {{ data.confirmButtonText }}
      </button>
    </div>
  `,
  styleUrl: './dialog-confirm.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogConfirmComponent {
  /**
   * Closing without a button gives undefined instead of either value, so an opener should test for
   * truth and not compare with the empty text.
   */
  protected readonly overlayRef = inject<OverlayRef<DialogConfirmData, true | ''>>(OverlayRef);
  protected readonly data = this.overlayRef.data;

  constructor() {
    // Only what is absent: an empty text stays one.
    this.data.confirmButtonText ??= 'OK';
    // The service is injected only when the text is absent, which works because a constructor is
    // an injection context. The text is translated once, so a later change of language does not
    // reach an open dialog.
    this.data.cancelButtonText ??= inject(TranslateService).instant('Annuler') as string;
    this.data.displayCancel ??= true;
  }
}
