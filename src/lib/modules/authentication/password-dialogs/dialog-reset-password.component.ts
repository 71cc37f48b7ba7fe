import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';
import { PasswordFieldComponent } from './password-field.component';
import { PasswordFormComponent } from './password-form.component';

export interface PasswordChange {
  /** Absent while the user has typed nothing. */
  oldPassword?: string;
  newPassword: string;
}

/** Asks a signed-in user for the password of today and for a new one; closes with both. */
@Component({
  selector: 'app-dialog-reset-password-cmp',
  imports: [PasswordFieldComponent, PasswordFormComponent],
  template: `
    <app-password-form
      heading="Cognito - Changement mot de passe"
      [data]="overlayRef.data"
      (save)="overlayRef.close(overlayRef.data)"
    >
      <app-password-field
        kind="current-password"
        label="password_current"
        [isFirst]="true"
        [(value)]="overlayRef.data.oldPassword"
      />
    </app-password-form>
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogResetPasswordComponent {
  protected readonly overlayRef = inject<OverlayRef<PasswordChange, PasswordChange>>(OverlayRef);
}
