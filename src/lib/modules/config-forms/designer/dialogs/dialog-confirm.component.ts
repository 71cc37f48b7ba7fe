/*
 * Shows a question with a button to agree and, unless the question turns it off, one to cancel.
 * The texts come with the overlay, which closes with true or false.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { Question } from '#lib/config-management/online/notices.service';
import { DialogQuestionDirective } from '#lib/shared/dialogs/dialog-question.directive';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { InitialFocusDirective } from '#lib/shared/directives/initial-focus.directive';

/** Asks the designer, who agrees or leaves. */
@Component({
  selector: 'app-dialog-confirm-cmp',
  imports: [DialogQuestionDirective, InitialFocusDirective],
  template: `
    <h2 class="title">{{ data.title }}</h2>
    <p appDialogQuestion>{{ data.message }}</p>
    <div class="foot">
      @if (data.displayCancel !== false) {
        <button class="btn large" type="button" (click)="overlay.close(false)">Annuler</button>
      }
      <button
        appInitialFocus
        class="btn large"
        [class]="data.isDeletion ? 'danger' : 'primary'"
        type="button"
        (click)="overlay.close(true)"
      >
        {{ data.confirmButtonText ?? 'OK' }}
      </button>
    </div>
  `,
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogConfirmComponent {
  /**
   * The first type is what the opener passes in, the second what close hands back.
   */
  protected readonly overlay = inject<OverlayRef<Question, boolean>>(OverlayRef);
  /**
   * Only an explicit false for displayCancel hides the cancel button, so a question that leaves it
   * out has one. An empty confirmButtonText stays empty, since "OK" replaces only null and
   * undefined.
   */
  protected readonly data = this.overlay.data;
}
