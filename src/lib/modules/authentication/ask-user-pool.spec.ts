/*
 * Runs two Cognito actions against stubbed services and checks what goes to the pool, what is
 * reported and when the chosen password is passed on. `answer` plays both pool calls: it records
 * the texts in `sent` and calls back at once with whatever `failure` holds then, so a test makes
 * the pool refuse by assigning `failure`.
 */
import { of } from 'rxjs';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import type { SignInCallback } from '#lib/authentication/aws.service.common';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

useActions();

const sent = vi.fn();
const changePassword = vi.fn(() => of(undefined));
let failure: Error | null;

beforeEach(() => {
  sent.mockReset();
  changePassword.mockClear();
  failure = null;
  vi.spyOn(console, 'error').mockReturnValue();
  const answer = (...texts: (string | SignInCallback)[]) => {
    // The callback is the last argument however many texts precede it; `pop` leaves just the texts
    // for `sent`.
    const callback = texts.pop() as SignInCallback;
    sent(...texts);
    callback(failure, failure ? null : { userName: 'ann', password: 'n' });
  };
  StaticServiceAccessor.setService('authenticationService', { changePassword });
  StaticServiceAccessor.setService('awsService', {
    setResourceIdentifies: () => undefined,
    forgotPassword: answer,
    resetPassword: answer,
  });
});

// The second new password never completes, so waiting for its end would hang; its present value
// 'n' has to be sent.
it.each([
  ['CognitoForgottenPassword', { username: '"ann"' }, ['ann']],
  [
    'CognitoResetPassword',
    { oldPassword: '"old"', newPassword: 'rxjs.concat(["n"], rxjs.NEVER)' },
    ['old', 'n'],
  ],
])('%s reports what the pool answers', async (kind, values, texts) => {
  const { reports } = execute(kind, values);
  await vi.waitFor(() => expect(reports).toMatchObject([{ result: 'success' }]));
  expect(sent).toHaveBeenCalledWith(...texts);
  expect(changePassword).toHaveBeenCalledExactlyOnceWith({ userName: 'ann', password: 'n' });
  failure = new Error('refused');
  const refused = execute(kind, values);
  await vi.waitFor(() => expect(refused.reports).toMatchObject([{ result: 'error' }]));
  // Still the one call of the first run: a refusal must not change the remembered password.
  expect(changePassword).toHaveBeenCalledTimes(1);
});

it('sends nothing when an expression fails or gives nothing', () => {
  const broken = { oldPassword: '"old"', newPassword: 'nobody.password' };
  expect(execute('CognitoResetPassword', broken).reports).toMatchObject([{ result: 'error' }]);
  const empty = execute('CognitoForgottenPassword', { username: 'rxjs.EMPTY' });
  // A source without a value ends the action with no report at all, unlike the failing expression
  // above.
  expect(empty).toMatchObject({ reports: [], isFinished: true });
  expect(sent).not.toHaveBeenCalled();
});
