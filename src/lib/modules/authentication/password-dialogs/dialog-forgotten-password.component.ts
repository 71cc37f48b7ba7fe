/*
 * Puts a field for the code in front of the shared password form, which brings the new password,
 * the button and its check. Both fields write into the data of the overlay reference, so closing
 * with that object returns what was typed.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import type { NewPassword } from '#lib/authentication/password-questions';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { PasswordFieldComponent } from './password-field.component';
import { PasswordFormComponent } from './password-form.component';

/** Asks for the code that was sent to the user, and for a new password; closes with both. */
@Component({
  selector: 'app-dialog-forgotten-password-cmp',
  imports: [PasswordFieldComponent, PasswordFormComponent],
  template: `
    <app-password-form
      heading="Nouveau mot de passe Cognito"
      [data]="overlayRef.data"
      (save)="overlayRef.close(overlayRef.data)"
    >
      <app-password-field
        kind="one-time-code"
        label="Code de verification"
        hint="Code de vérification reçu par email ou sms"
        [isFirst]="true"
        [(value)]="overlayRef.data.verificationCode"
      />
    </app-password-form>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogForgottenPasswordComponent {
  /**
   * The form's button looks at the new password alone, so this can close with an empty code.
   */
  protected readonly overlayRef = inject<OverlayRef<NewPassword, NewPassword>>(OverlayRef);
}
