/*
 * Checks the password rule by a table, and the dialogs by typing into the fields that they really
 * render. Two tests go through AwsService, the last opens its dialog directly with OverlayService.
 */
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { AwsService } from '#lib/authentication/aws.service';
import { OverlayService } from '#lib/shared/dialogs/overlay.service';
import { useModalDialogs } from '#lib/shared/dialogs/testing/use-modal-dialogs';
import { checkPasswordLength } from './check-password-length';
import { DialogResetPasswordComponent } from './dialog-reset-password.component';

// The near misses fail for one reason each: 'Abcde1!' has 7 characters, '~' and '`' are not among
// the accepted signs, and 'É' is no capital from A to Z. A space does count as a sign.
it.each([
  ['Abcdef1!', true],
  ['Abcdef1 ', true],
  ['Abcde1!', false],
  ['abcdefgh', false],
  ['ABCDEFG1!', false],
  ['abcdefg1!', false],
  ['Abcdefgh!', false],
  ['Abcdefg1~`', false],
  ['Éabcdef1!', false],
  [undefined, false],
])('takes %j for a new password: %s', (password, isGood) => {
  expect(checkPasswordLength(password)).toBe(isGood);
});

describe('the dialogs', () => {
  useModalDialogs();
  beforeEach(() =>
    TestBed.configureTestingModule({ providers: [provideTranslateService({ lang: 'en' })] }),
  );

  // Finds a field by its kind, which the component binds to autocomplete. It gives null until the
  // dialog is rendered, which lets waitFor poll it.
  const field = (kind: string) =>
    document.querySelector<HTMLInputElement>(`dialog input[autocomplete='${kind}']`)!;
  const button = () => document.querySelector<HTMLButtonElement>('dialog button')!;

  // Setting value from code fires no input event, so it is dispatched by hand; the tick then
  // updates the button's disabled state.
  function type(kind: string, text: string): void {
    field(kind).value = text;
    field(kind).dispatchEvent(new Event('input'));
    TestBed.tick();
  }

  it('ask for a new password until it is good, and cannot be left', async () => {
    const service = TestBed.inject(AwsService);
    const answer = service.newPasswordDialog();
    await vi.waitFor(() => expect(field('new-password')).toBeTruthy());
    // UserCheck stops its time limit while this is true, so it has to fall back after the answer.
    expect(service.isAsking.value).toBe(true);
    expect(document.querySelector('dialog h2')?.textContent).toBe('Nouveau mot de passe Cognito');
    expect(field('new-password').placeholder).toBe('Entrer votre nouveau mot de passe');
    // Long enough with 8 letters, but without a digit, a sign or a capital.
    type('new-password', 'abcdefgh');
    expect(button().disabled).toBe(true);
    // Without cancelable, defaultPrevented would stay false whatever the dialog did.
    const escape = new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true });
    document.querySelector('dialog')!.dispatchEvent(escape);
    expect(escape.defaultPrevented).toBe(true);
    type('new-password', 'Abcdef1!');
    button().click();
    expect(await answer).toBe('Abcdef1!');
    expect(service.isAsking.value).toBe(false);
  });

  it('answer what was typed, also without the code', async () => {
    const answer = TestBed.inject(AwsService).forgotPasswordDialog();
    await vi.waitFor(() => expect(field('one-time-code')).toBeTruthy());
    type('new-password', 'Abcdef1!');
    button().click();
    expect(await answer).toEqual({ verificationCode: '', newPassword: 'Abcdef1!' });
  });

  it('leave out a password of today that nobody typed', () => {
    const data = { newPassword: '' };
    const answers: unknown[] = [];
    TestBed.inject(OverlayService)
      .open(DialogResetPasswordComponent, { data, label: '' })
      .closed.subscribe((answer) => answers.push(answer));
    type('new-password', 'Abcdef1!');
    button().click();
    // An empty text for oldPassword would fail here; toEqual treats an undefined key as absent.
    expect(answers).toEqual([{ newPassword: 'Abcdef1!' }]);
  });
});
