/*
 * Exercises the remembered users of a project through the real service and its stores, on top of a
 * simulated phone whose settings the tests read and write directly. `save`, `find` and `change`
 * turn the service's observables into promises, and `readUsers` shows the list as it is kept. The
 * project code has to be set before the service is used, because the storage key is derived from
 * it on every access.
 */
import { TestBed } from '@angular/core/testing';
import { EMPTY, concat, firstValueFrom, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { useTestPlatform } from '../../../platform/testing/test-platform';
import { AuthenticationService } from './authentication.service';
import type { AuthenticatedUser } from './authentication.service';
import { NoCredentialsError } from './no-credentials-error';

const phone = useTestPlatform();
/**
 * The service itself asks for `AuthenticatedUsers_p1`; the leading `p1_` is added below it, in the
 * store.
 */
const key = 'p1_AuthenticatedUsers_p1';
let authentication: AuthenticationService;

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  StaticConfig.config = { ...StaticConfig.getBaseEmpty(), code: 'p1' };
  authentication = TestBed.inject(AuthenticationService);
});

afterEach(() => {
  vi.restoreAllMocks();
  // The configuration is static and would otherwise carry the code `p1` into later tests.
  StaticConfig.config = StaticConfig.getBaseEmpty();
});

const save = (userName: string, password: string, names = {}) =>
  firstValueFrom(authentication.saveAuthenticatedUser({ userName, password, ...names }));
const find = (userName: string, password: string) =>
  firstValueFrom(authentication.findAuthenticatedUser({ userName, password }));
const change = (userName: string) =>
  firstValueFrom(authentication.changePassword({ userName, password: 'new' }));
const readUsers = () => JSON.parse(phone.settings.get(key) ?? '[]') as AuthenticatedUser[];

it('knows a user again by name and password, and keeps no password', async () => {
  await save('ada', 'engine', { name: 'Ada', id: '7' });
  expect(await find('ada', 'engine')).toMatchObject({ userName: 'ada', name: 'Ada', id: '7' });
  expect(await find('ada', 'Engine')).toBeUndefined();
  expect(await find('bob', 'engine')).toBeUndefined();
  expect(phone.settings.get(key)).not.toContain('engine');
});

it('salts each hash, and takes a number for its digits', async () => {
  // The cast gets a number past the types; saving and finding both apply `String`, so 1234 matches
  // '1234'.
  await save('ada', 1234 as unknown as string);
  await save('bob', '1234');
  const [ada, bob] = readUsers();
  // Both users have the same password, so equal hashes would mean that no salt went in.
  expect(ada.hasedPassword).not.toBe(bob.hasedPassword);
  expect(await find('ada', '1234')).toEqual(ada);
});

it('remembers each user once, the latest last, until it is told to forget him', async () => {
  await save('ada', 'old');
  await save('bob', 'bob');
  await save('ada', 'new');
  // Saving drops the entry of that name and appends the new one: ada, bob becomes bob, ada.
  expect(readUsers().map(({ userName }) => userName)).toEqual(['bob', 'ada']);
  expect(await find('ada', 'old')).toBeUndefined();
  expect(await find('ada', 'new')).toBeDefined();
  authentication.removeAuthenticatedUser('ada');
  expect(readUsers().map(({ userName }) => userName)).toEqual(['bob']);
});

// The shared id '7' links the names. `change('7')` matches the id of the first entry, `ada@works`,
// and saving that one carries the new hash over to `ada`.
it.each([
  { way: 'at a sign-in', choose: () => save('ada', 'new', { id: '7' }) },
  { way: 'under one of his names', choose: () => change('ada') },
  { way: 'under the name of the pool', choose: () => change('7') },
])('a password chosen $way counts for all names of the user', async ({ choose }) => {
  await save('ada@works', 'old', { id: '7' });
  await save('ada', 'old', { id: '7' });
  await save('bob', 'old', { id: '8' });
  await choose();
  const knows = async (name: string, password: string) => !!(await find(name, password));
  // Bob chose the same old password but has the id '8', so the new one must not work for him.
  expect(await Promise.all(['ada', 'ada@works', 'bob'].map((name) => knows(name, 'new')))).toEqual([
    true,
    true,
    false,
  ]);
  expect(await knows('ada', 'old')).toBe(false);
});

// The lookup has to resolve to `undefined` for such texts; a rejection would fail the test as
// well.
it.each(['engine', '', '$pbkdf2-sha256$i=0$c2FsdA==$ZW5naW5l'])(
  'lets nobody in whose kept hash is %j',
  async (hasedPassword) => {
    phone.settings.set(key, JSON.stringify([{ userName: 'ada', hasedPassword }]));
    expect(await find('ada', 'engine')).toBeUndefined();
  },
);

it('takes the last values of both sources', async () => {
  const credentials = authentication.getCredentials(concat(of('a'), of('ada')), of('engine'));
  expect(await firstValueFrom(credentials)).toEqual({ userName: 'ada', password: 'engine' });
});

// Empty text, zero and null are all falsy and count as no credentials. `EMPTY` gets there through
// `defaultIfEmpty`, without which `forkJoin` would complete silently and the error would be a
// different one.
it.each<[string, Observable<unknown>]>([
  ['an empty text', of('')],
  ['zero', of(0)],
  ['nothing', of(null)],
  ['no value', EMPTY],
])('misses credentials when a source gives %s', async (_what, source) => {
  const credentials = authentication.getCredentials(of('ada'), source as Observable<string>);
  await expect(firstValueFrom(credentials)).rejects.toThrow(NoCredentialsError);
});
