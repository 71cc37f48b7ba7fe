/*
 * Opens a confirm dialog about unsaved changes and turns its outcome into a boolean. The field
 * with the open dialog links the two methods: asking sets it, the end of the asker's subscription
 * clears it, and both a second question and a withdrawal close what it holds.
 */
import { inject } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { defer, finalize, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { DialogConfirmComponent } from './confirm-dialog/dialog-confirm.component';
import type { DialogConfirmData } from './confirm-dialog/dialog-confirm.component';
import type { OverlayRef } from './overlay-ref';
import { OverlayService } from './overlay.service';

/** Asks whether what isn't saved may be lost. Made in an injection context. */
export class LeaveQuestion {
  private readonly translateService = inject(TranslateService);
  private readonly overlayService = inject(OverlayService);
  private dialog?: OverlayRef<DialogConfirmData, true | ''>;

  /** Emits the answer, then ends. */
  ask(): Observable<boolean> {
    // Nothing opens before someone subscribes, and each subscription looks anew whether a question
    // is already open.
    return defer(() => {
      if (this.dialog) {
        // Another step back.
        this.dialog.close();
        // Both askers get false: closing without a result ends the first question as a refusal,
        // and this one never opens a dialog.
        return of(false);
      }
      const translate = (key: string) => this.translateService.instant(key) as string;
      const title = translate('unsaved_title');
      this.dialog = this.overlayService.open<DialogConfirmData, true | ''>(DialogConfirmComponent, {
        data: {
          title,
          message: translate('unsaved_message'),
          confirmButtonText: translate('unsaved_leave'),
          cancelButtonText: translate('unsaved_stay'),
          hasFocusOnCancel: true,
        },
        label: title,
        width: '360px',
      });
      // Only the confirm button gives true. The empty text of the cancel button and the undefined
      // of any other way out both become false.
      return this.dialog.closed.pipe(
        map(Boolean),
        finalize(() => (this.dialog = undefined)),
      );
    });
  }

  /** There is nothing left to answer. */
  withdraw(): void {
    this.dialog?.close();
  }
}
