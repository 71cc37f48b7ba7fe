/*
 * Puts the sign-in form into a dialog. The user name arrives as the overlay's data and is bound
 * both ways, so a name changed in the form is the one used to sign in or to ask for a forgotten
 * password. A failed attempt leaves the dialog open with its message.
 */
import { ChangeDetectionStrategy, Component, inject } from '@angular/core';
import { SignInFormComponent } from '#lib/config-forms/designer/workspace/connection/sign-in-form.component';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { OverlayRef } from '#lib/shared/dialogs/overlay-ref';

/** Asks the designer to sign in again where he is, and closes with true once he has. */
@Component({
  selector: 'app-dialog-sign-in-cmp',
  imports: [SignInFormComponent],
  template: `
    <app-sign-in-form
      [(userName)]="overlay.data"
      [error]="error"
      (signIn)="signIn($event)"
      (forgot)="connection.forgotPassword(overlay.data)"
    >
      <h2 class="title">Votre session est terminée</h2>
      <p>Connectez-vous pour continuer là où vous en êtes : rien n'est perdu.</p>
    </app-sign-in-form>
  `,
  host: { class: 'designer dialog' },
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class DialogSignInComponent {
  protected readonly overlay = inject<OverlayRef<string, boolean>>(OverlayRef);
  protected readonly connection = inject(ConnectionService);
  protected error = '';

  protected signIn(password: string): void {
    this.connection.signInAgain(this.overlay.data, password, (error) => {
      // Set after each attempt, before the check, so a new result replaces the message of the last
      // one.
      this.error = error;
      if (!error) {
        this.overlay.close(true);
      }
    });
  }
}
