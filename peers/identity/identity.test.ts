/*
 * Tests signing in from the outside: the provider's own client library talks to a listening
 * server, and hand-made requests cover what that library wouldn't send. Before each test a new
 * server starts on an empty database in memory, so changed passwords and counted guesses don't
 * reach the next one. The client's storage is shared by the helpers, which is how a session begun
 * by one is found by another. The last test does without the server and works on a database file.
 */
import { AuthenticationDetails, CognitoUser, CognitoUserPool } from 'amazon-cognito-identity-js';
import type { CognitoUserSession, ICognitoStorage } from 'amazon-cognito-identity-js';
import type { FastifyInstance } from 'fastify';
import { mkdtemp, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { openDatabase } from '../database.ts';
import { createPeers } from '../server.ts';
import { Identity } from './identity.ts';
import { pools } from './pools.ts';
import type { PoolName } from './pools.ts';
import { preparePasswords } from './sample-passwords.ts';

let server: FastifyInstance;
let address: string;
let storage: ICognitoStorage;

beforeEach(async () => {
  server = await createPeers({ dataFile: ':memory:', projectsFolder: import.meta.dirname });
  // Port 0 lets the system choose a free one, so the address is known only now.
  address = await server.listen({ port: 0 });
  const texts = new Map<string, string>();
  // The client library wants null for a missing key, where a Map gives undefined.
  storage = {
    getItem: (key) => texts.get(key) ?? null,
    setItem: (key, text) => void texts.set(key, text),
    removeItem: (key) => void texts.delete(key),
    clear: () => texts.clear(),
  };
});

afterEach(async () => {
  // The clock and the console are put back even when a test fails halfway.
  vi.useRealTimers();
  vi.restoreAllMocks();
  // Connections that the client keeps alive are cut first, so that closing needn't wait for them.
  server.server.closeAllConnections();
  await server.close();
});

function userOf(Username: string, pool: PoolName = 'users'): CognitoUser {
  return new CognitoUser({ Username, Pool: poolOf(pool), Storage: storage });
}

function poolOf(name: PoolName): CognitoUserPool {
  const { userPoolId: UserPoolId, clientId: ClientId } = pools[name];
  const endpoint = `${address}/identity`;
  return new CognitoUserPool({ UserPoolId, ClientId, endpoint, Storage: storage });
}

/** Answers the session, or the new-password step when the pool asks for one without `newPassword`. */
function signIn(user: CognitoUser, password: string, newPassword?: string) {
  return new Promise<CognitoUserSession>((resolve, reject) => {
    const callbacks = { onSuccess: resolve, onFailure: reject };
    const details = { Username: user.getUsername(), Password: password };
    user.authenticateUser(new AuthenticationDetails(details), {
      ...callbacks,
      // Without this callback's rejection, a temporary password would leave the promise pending
      // until the test times out.
      newPasswordRequired: () =>
        newPassword
          ? user.completeNewPasswordChallenge(newPassword, {}, callbacks)
          : reject(new Error('new password required')),
    });
  });
}

/**
 * Finds the user who signed in last through the shared storage, and renews the session by its
 * refresh token if it has expired. With nobody signed in, the promise never settles.
 */
function currentSession(pool: PoolName = 'users'): Promise<CognitoUserSession> {
  return new Promise((resolve, reject) =>
    poolOf(pool)
      .getCurrentUser()
      ?.getSession((error: Error | null, session: CognitoUserSession) =>
        error ? reject(error) : resolve(session),
      ),
  );
}

/**
 * Injected requests reach the routes without a network connection.
 */
const askWhoIAm = (authorization: string) =>
  server.inject({ url: '/identity/cup', headers: { authorization } });

/**
 * Speaks the provider's protocol by hand: one address for all operations, with the operation named
 * in a header.
 */
const ask = (operation: string, request: object) =>
  server.inject({
    method: 'POST',
    url: '/identity',
    headers: {
      'content-type': 'application/x-amz-json-1.1',
      'x-amz-target': `AWSCognitoIdentityProviderService.${operation}`,
    },
    payload: JSON.stringify({ ClientId: pools.users.clientId, ...request }),
  });

it('signs in who knows the password, and nobody else', async () => {
  // The mail address, with a capital letter, leads to the user lea.
  const session = await signIn(userOf('Lea@atelier-nord.example'), 'Workshop-1');
  const token = session.getIdToken();
  expect(token.payload).toMatchObject({ 'cognito:username': 'lea', name: 'Léa Martin' });
  const answer = await askWhoIAm(token.getJwtToken());
  expect(answer.json().Items).toMatchObject([{ userName: 'lea', name: 'Léa Martin' }]);

  // A password in the wrong case, an unknown name and the right password in the other pool are
  // refused with one and the same code.
  const refusal = { code: 'NotAuthorizedException' };
  await expect(signIn(userOf('lea'), 'workshop-1')).rejects.toMatchObject(refusal);
  await expect(signIn(userOf('nobody'), 'Workshop-1')).rejects.toMatchObject(refusal);
  await expect(signIn(userOf('lea', 'designers'), 'Workshop-1')).rejects.toMatchObject(refusal);
});

it('has a temporary password replaced, by a good one', async () => {
  await expect(signIn(userOf('noah'), 'Welcome-1')).rejects.toThrow('new password required');
  await expect(signIn(userOf('noah'), 'Welcome-1', 'abcdefgh')).rejects.toMatchObject({
    code: 'InvalidPasswordException',
  });
  // The refused choice has changed nothing: the temporary password still opens the step for a new
  // one, and stops working only after this.
  await signIn(userOf('noah'), 'Welcome-1', 'Chosen-1!');
  await signIn(userOf('noah'), 'Chosen-1!');
  await expect(signIn(userOf('noah'), 'Welcome-1')).rejects.toThrow('Incorrect');
});

it('renews expired tokens without the password', async () => {
  const first = await signIn(userOf('lea'), 'Workshop-1');
  // Only Date is replaced, since the requests need real timers. Client and server share this
  // process, so both see the clock two hours ahead.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2 * 60 * 60 * 1000 });
  expect((await askWhoIAm(first.getIdToken().getJwtToken())).statusCode).toBe(401);
  const renewed = await currentSession();
  expect((await askWhoIAm(renewed.getIdToken().getJwtToken())).statusCode).toBe(200);
});

it('mails a code for a forgotten password, which is good once and cannot be guessed', async () => {
  // Mails are written to the console here, so the spy catches the code and keeps the output quiet.
  const mail = vi.spyOn(console, 'log').mockReturnValue();
  const user = userOf('lea');
  const confirm = (code: string, password: string) =>
    new Promise<void>((resolve, reject) =>
      user.confirmPassword(code, password, { onSuccess: () => resolve(), onFailure: reject }),
    );
  const askForCode = async () => {
    await new Promise((resolve, reject) =>
      user.forgotPassword({ onSuccess: resolve, onFailure: reject }),
    );
    // Takes the first run of twelve capitals or digits from the latest mail.
    return String(mail.mock.lastCall).match(/[A-Z\d]{12}/)![0];
  };

  const answerFor = (Username: string) => ask('ForgotPassword', { Username });
  // An unknown name gets the same answer as a known one, to the letter; only an empty name is
  // refused.
  expect((await answerFor('nobody')).body).toBe((await answerFor('lea')).body);
  expect((await answerFor('')).statusCode).toBe(400);

  const code = await askForCode();
  await confirm(code, 'Another-1');
  await signIn(userOf('lea'), 'Another-1');
  await expect(confirm(code, 'Another-2')).rejects.toMatchObject({ code: 'CodeMismatchException' });

  const next = await askForCode();
  const wrong = '000000000000';
  // Five wrong attempts use the code up. After them even the right one is refused, with the same
  // message.
  for (let attempt = 0; attempt < 5; attempt++) {
    await expect(confirm(wrong, 'Another-3')).rejects.toThrow('Invalid verification code');
  }
  await expect(confirm(next, 'Another-3')).rejects.toThrow('Invalid verification code');
});

it('changes the password of a signed-in user who knows the old one, and ends his other sessions', async () => {
  // The second sign-in overwrites the stored tokens, but this session object keeps its own, which
  // the test needs later.
  const other = await signIn(userOf('lea'), 'Workshop-1');
  const user = userOf('lea');
  const own = await signIn(user, 'Workshop-1');
  const change = (old: string) =>
    new Promise((resolve, reject) =>
      user.changePassword(old, 'Changed-1', (error, result) =>
        error ? reject(error) : resolve(result),
      ),
    );
  await expect(change('Workshop-2')).rejects.toMatchObject({ code: 'NotAuthorizedException' });
  await change('Workshop-1');
  // The answers keep the order of the sessions: the one that changed the password can still be
  // renewed (200), the other can't (400).
  const answers = await Promise.all(
    [own, other].map((session) =>
      ask('InitiateAuth', {
        AuthFlow: 'REFRESH_TOKEN_AUTH',
        AuthParameters: { REFRESH_TOKEN: session.getRefreshToken().getToken() },
      }),
    ),
  );
  expect(answers.map(({ statusCode }) => statusCode)).toEqual([200, 400]);
  await signIn(userOf('lea'), 'Changed-1');
});

it('does not tell which names exist', async () => {
  // Any hexadecimal number that isn't a multiple of the prime will do as the client's value; abc
  // is 2748.
  const begin = async (USERNAME: string) => {
    const answer = await ask('InitiateAuth', {
      AuthFlow: 'USER_SRP_AUTH',
      AuthParameters: { USERNAME, SRP_A: 'abc' },
    });
    const { USER_ID_FOR_SRP, SALT, SRP_B } = answer.json().ChallengeParameters;
    // A salt of 16 bytes has 32 digits. The server's value is a number below a prime of 3072 bits,
    // up to 768 digits, so more than 700 are expected even if it happens to begin with zeros.
    return [USER_ID_FOR_SRP, SALT, SALT.length, SRP_B.length > 700];
  };
  const [, salt] = await begin('nobody@atelier-nord.example');
  expect(await begin('lea@atelier-nord.example')).toEqual(['lea', expect.any(String), 32, true]);
  // The salt must be the one from the first request. A user's stored salt stays the same, so one
  // that changed would show that the name doesn't exist.
  expect(await begin('nobody@atelier-nord.example')).toEqual(['nobody', salt, 32, true]);
});

it('lets those wait who try many passwords for a name, and nobody for ever', async () => {
  // Answers the status and whether there was a wait. The shortest wait is 1000 milliseconds, and
  // 900 leaves room for timers that fire early.
  const measure = async (credentials: string) => {
    const start = performance.now();
    const authorization = `Basic ${Buffer.from(credentials).toString('base64')}`;
    const { statusCode } = await askWhoIAm(authorization);
    return [statusCode, performance.now() - start > 900];
  };
  // A device that has the old password tries it again and again.
  for (let request = 0; request < 10; request++) {
    expect(await measure('lea:Workshop-0')).toEqual([401, false]);
  }
  // The ten equal requests counted as one mistake. These four bring the count to five, as Lea and
  // lea are one name, and the last of them is still let through at a count of four.
  for (const guess of [2, 3, 4, 5]) {
    expect(await measure(`Lea:Workshop-${guess}`)).toEqual([401, false]);
  }
  // At a count of five the excess is 0, so the wait is 1000 * 2 ** 0, one second. The right
  // password is accepted after it.
  expect(await measure('lea:Workshop-1')).toEqual([200, true]);
  // These credentials have been seen by now, so they pass without waiting although the count is
  // still five.
  expect(await measure('lea:Workshop-1')).toEqual([200, false]);
  expect(await measure('noah:Welcome-2')).toEqual([401, false]);
});

it('knows a sender by Basic credentials, and by nothing that only looks right', async () => {
  const basic = (credentials: string) =>
    askWhoIAm(`Basic ${Buffer.from(credentials).toString('base64')}`);
  expect((await basic('lea:Workshop-1')).json().Items).toMatchObject([{ userName: 'lea' }]);

  const session = await signIn(userOf('lea'), 'Workshop-1');
  const [header, claims, signature] = session.getIdToken().getJwtToken().split('.');
  const payload = JSON.parse(Buffer.from(claims, 'base64url').toString());
  // The claims now name somebody else, while the signature is still that of the old ones.
  const forged = Buffer.from(JSON.stringify({ ...payload, sub: 'noah' })).toString('base64url');
  // In turn: a wrong password, one that has yet to be replaced, credentials without a colon, an
  // empty header, changed claims with the old signature and with none, and an access token where
  // an identity token is needed.
  const refused = [
    await basic('lea:Workshop-2'),
    await basic('noah:Welcome-1'),
    await basic('lea'),
    await askWhoIAm(''),
    await askWhoIAm(`${header}.${forged}.${signature}`),
    await askWhoIAm(`${header}.${forged}.`),
    await askWhoIAm(session.getAccessToken().getJwtToken()),
  ];
  expect(refused.map(({ statusCode }) => statusCode)).toEqual(refused.map(() => 401));
});

it('gives the sample’s people passwords of their own once others can reach them', async () => {
  // This needs a real file: preparePasswords takes a path, and each connection to ":memory:" would
  // get a database of its own.
  const folder = await mkdtemp(join(tmpdir(), 'passwords-'));
  const dataFile = join(folder, 'peers.sqlite');
  expect(preparePasswords(dataFile, false).get('designer')).toBe('Drawing-1');
  const identity = new Identity(openDatabase(dataFile));
  const lea = identity.users.find('users', 'lea')!;
  // Lea has a password of her own from here on, so she must be missing from the list below.
  identity.users.setPassword(lea, 'Chosen-1!');
  const { RefreshToken = '' } = identity.tokens.issue(
    identity.users.find('designers', 'designer')!,
  );

  const passwords = preparePasswords(dataFile, true);
  expect([...passwords.keys()]).toEqual(['noah', 'designer']);
  // A later call with false answers the same passwords again, not those of the sample.
  expect(preparePasswords(dataFile, false)).toEqual(passwords);
  // The designer's session was begun with the sample password, and ends with it.
  expect(identity.tokens.ownerOfRefreshToken(RefreshToken)).toBeUndefined();
  const knows = (pool: PoolName, name: string, password: string) =>
    identity.users.hasPassword(identity.users.find(pool, name)!, password);
  expect(knows('designers', 'designer', 'Drawing-1')).toBe(false);
  expect(knows('designers', 'designer', passwords.get('designer')!)).toBe(true);
  // Noah's new password is a temporary one too, so he still has to choose his own.
  expect(identity.users.find('users', 'noah')).toMatchObject({ isTemporary: true });
  await rm(folder, { recursive: true });
});
