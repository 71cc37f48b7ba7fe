/*
 * Renders the sign-in form and reports what the designer does, without signing him in itself. The
 * user name belongs to the parent, which receives each change and passes the value back, while the
 * password stays here until the form is submitted. The error text also comes from the parent.
 */
import { ChangeDetectionStrategy, Component, EventEmitter, Input, Output } from '@angular/core';
import { FormsModule } from '@angular/forms';
import { InitialFocusDirective } from '#lib/shared/directives/initial-focus.directive';

/** Asks the designer who he is. */
@Component({
  selector: 'app-sign-in-form',
  imports: [FormsModule, InitialFocusDirective],
  template: `
    <form class="sign-in" (ngSubmit)="signIn.emit(password)">
      <ng-content />
      <label for="username">Username</label>
      <span class="field tall">
        <input
          id="username"
          name="username"
          autocomplete="username"
          [ngModel]="userName"
          (ngModelChange)="userNameChange.emit($event)"
        />
      </span>
      <label for="password">Mot de passe</label>
      <span class="field tall" [class.bad]="error">
        <input
          id="password"
          [appInitialFocus]="!!userName"
          name="password"
          type="password"
          autocomplete="current-password"
          [(ngModel)]="password"
        />
      </span>
      @if (error) {
        <p class="error" role="alert"><i class="i i-warn"></i> {{ error }}</p>
      }
      <p class="line">
        <button
          id="connection-button"
          class="btn large primary"
          [disabled]="!userName || !password"
        >
          <i class="i i-enter"></i>
          Connexion
        </button>
        <button class="btn text" type="button" (click)="forgot.emit()">Mot de passe oublié</button>
      </p>
    </form>
  `,
  styles: `
    :host {
      display: block;
    }
    .sign-in {
      margin: 0;
    }
  `,
  changeDetection: ChangeDetectionStrategy.Eager,
})
export class SignInFormComponent {
  /**
   * When a name is already given, the password field is the one marked for initial focus.
   */
  @Input() userName = '';
  /**
   * Named after the input plus "Change", which lets a parent use Angular's two-way binding on the
   * user name.
   */
  @Output() readonly userNameChange = new EventEmitter<string>();
  /** Why he is not signed in. */
  @Input() error = '';
  /** Emits the password. */
  @Output() readonly signIn = new EventEmitter<string>();
  @Output() readonly forgot = new EventEmitter<void>();
  /**
   * Kept after a submission, so it is still in the field if the parent reports an error.
   */
  protected password = '';
}
