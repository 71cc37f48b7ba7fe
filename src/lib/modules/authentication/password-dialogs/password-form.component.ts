import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { checkPasswordLength } from './check-password-length';
import { PasswordFieldComponent } from './password-field.component';

/**
 * The frame of the password dialogs: a heading, the fields of each, the new password, and the way out. The
 * French texts are the keys of their translations. Common words have other keys: those of a French project
 * would be translated, too.
 */
@Component({
  selector: 'app-password-form',
  imports: [PasswordFieldComponent, TranslatePipe],
  template: `
    <form (submit)="$event.preventDefault(); save.emit()">
      <h2>{{ heading | translate }}</h2>
      <ng-content />
      <app-password-field
        kind="new-password"
        label="Entrer votre nouveau mot de passe"
        hint="8 charactères minimum, majuscule, minuscule, charactère spécial, nombre"
        [isFirst]="isAlone"
        [(value)]="data.newPassword"
      />
      <button type="submit" [disabled]="!isGood">{{ 'password_save' | translate }}</button>
    </form>
  `,
  styleUrl: './password-form.component.css',
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class PasswordFormComponent {
  @Input({ required: true }) heading!: string;
  /** Holds what is typed. */
  @Input({ required: true }) data!: { newPassword: string };
  /** The new password is all that is asked for. */
  @Input() isAlone = false;
  @Output() readonly save = new EventEmitter<void>();

  protected get isGood(): boolean {
    return checkPasswordLength(this.data.newPassword);
  }
}
