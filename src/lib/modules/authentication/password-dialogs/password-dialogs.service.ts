/*
 * Opens a dialog for each question and turns its closing into a promise. Every call hands over a
 * fresh object of empty texts, so nothing typed in an earlier dialog shows up again.
 */
import { Injectable, inject } from '@angular/core';
import type { Type } from '@angular/core';
import { TranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import type { NewPassword, PasswordQuestions } from '#lib/authentication/password-questions';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { DialogForgottenPasswordComponent } from './dialog-forgotten-password.component';
import { DialogNewPasswordComponent } from './dialog-new-password.component';

/** Asks users for a new password. They can't leave without one. */
@Injectable({ providedIn: 'root' })
export class PasswordDialogsService implements PasswordQuestions {
  private readonly overlayService = inject(OverlayService);
  private readonly translate = inject(TranslateService);

  newPasswordDialog(): Promise<string | undefined> {
    return this.ask(DialogNewPasswordComponent, { newPassword: '' });
  }

  forgotPasswordDialog(): Promise<NewPassword | undefined> {
    return this.ask(DialogForgottenPasswordComponent, { verificationCode: '', newPassword: '' });
  }

  /**
   * Nothing checks Answer against the dialog: it follows from the caller's return type and must
   * match what that component closes with.
   */
  private ask<Answer>(dialog: Type<unknown>, data: object): Promise<Answer | undefined> {
    const options = {
      data,
      label: this.translate.instant('Nouveau mot de passe Cognito') as string,
      width: '500px',
      isDismissable: false,
    };
    // If closed completed without a value, firstValueFrom would reject instead of giving
    // undefined.
    return firstValueFrom(this.overlayService.open<object, Answer>(dialog, options).closed);
  }
}
