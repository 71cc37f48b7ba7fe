/*
 * Shows the shared password form without a further field and closes with the bare text, not with
 * the data object that the form fills.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { PasswordFormComponent } from './password-form.component';

/** Asks for the password that replaces a temporary one, and closes with it. */
@Component({
  selector: 'app-dialog-new-password-cmp',
  imports: [PasswordFormComponent],
  template: `
    <app-password-form
      heading="Nouveau mot de passe Cognito"
      [isAlone]="true"
      [data]="overlayRef.data"
      (save)="overlayRef.close(overlayRef.data.newPassword)"
    />
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogNewPasswordComponent {
  /**
   * An object goes in because the form needs something to write into.
   */
  protected readonly overlayRef = inject<OverlayRef<{ newPassword: string }, string>>(OverlayRef);
}
