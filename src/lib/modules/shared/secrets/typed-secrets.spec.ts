/*
 * Enters a password as it grows while typed, then checks under which names it counts as secret and
 * what a log text shows of it.
 */
import { TypedSecrets } from './typed-secrets';

// The beginnings stay in the table but must not be searched for: with "h" alone, the value "here"
// would count as a secret.
beforeEach(() => ['h', 'hu', 'hunt', 'hunter2'].forEach((text) => TypedSecrets.add('pass', text)));
afterEach(() => TypedSecrets.forget());

it.each([
  { source: 'formData.pass', value: 'hunter2', name: 'a', isSecret: true },
  { source: 'formData["pass"] + "!"', value: 'hunter2!', name: 'a', isSecret: true },
  { source: 'formData.passport', value: 'hunter2', name: 'a', isSecret: false },
  { source: 'formData.pass ? "here" : ""', value: 'here', name: 'a', isSecret: false },
])('follows $source into another name: $isSecret', ({ source, value, name, isSecret }) => {
  // The source is split into words, so passport doesn't match pass, even though the value is the
  // password itself.
  TypedSecrets.follow(source, value, name);
  expect(TypedSecrets.isSecret(name, value)).toBe(isSecret);
});

it('follows a secret through several names, and into records', () => {
  TypedSecrets.follow('pass', 'hunter2', 'first');
  // Inside a record the text is kept under its own key, here second, and not under record.
  TypedSecrets.follow('first', { second: 'hunter2', user: 'ann' }, 'record');
  expect(TypedSecrets.isSecret('second', 'hunter2')).toBe(true);
  expect(TypedSecrets.isSecret('user', 'ann')).toBe(false);
});

it('hides a secret in texts, and not each word that begins like it', () => {
  // "hunt" is long enough to be hidden, but as a beginning of "hunter2" it is left out, and the
  // word stays.
  expect(TypedSecrets.hideIn('"hunter2" is no JSON, said the hunt')).toBe(
    '"***" is no JSON, said the hunt',
  );
});
