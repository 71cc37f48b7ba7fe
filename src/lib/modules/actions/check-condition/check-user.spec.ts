/*
 * Runs the two user checks of CheckCondition against a fake server, a fake user pool and a map of
 * remembered users, on fake timers. The services are replaced before each test: request gives the
 * server's reply, and answerSignIn delivers the pool's. start brings the action to the point where
 * it waits, and check then answers, lets time pass and returns the complement of the report. In
 * "timeout-success", for example, the first part tells how the decision came about and the second
 * how it turned out.
 */
import { HttpErrorResponse } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, NEVER, Observable, of, throwError } from 'rxjs';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import type { Outcome } from '#lib/actions/framework/testing/test-actions';
import { AuthenticationService } from '#lib/authentication/authentication.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Context } from '#lib/config-forms/definitions/context';
import type { ServiceName } from '#lib/shared/named-services/named-services';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { useTestPlatform } from '../../../../platform/testing/test-platform';

const phone = useTestPlatform();
useActions();

/** The remembered users with their passwords. */
const remembered = new Map<string, string>();
const request = vi.fn<(url: string) => Observable<unknown>>();
const isAsking = new BehaviorSubject(false);
/** Answers the user pool's question, as the service does that lets in whoever is still awaited. */
let answerSignIn: (failure: Error | null, session: unknown, newPassword?: string) => void;
/**
 * The user for whom the fake pool holds a session: "bob" before each test, then whoever is resumed
 * or signs in.
 */
let currentUser: string | null;
const setData = vi.fn();

const session = {
  getIdToken: () => ({
    getJwtToken: () => 'the token',
    payload: { name: 'Ada', 'cognito:username': '7' },
  }),
};

beforeEach(() => {
  // With fake timers a server can be silent for ten seconds without the test taking that long.
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  remembered.clear();
  // ada is the one who signs in. bob is there to show that a check leaves other users alone.
  remembered.set('ada', 'engine').set('bob', 'builder');
  // The reset comes first because a reply set by one test would otherwise stay for the next.
  request.mockReset().mockReturnValue(of({}));
  isAsking.next(false);
  setData.mockReset();
  currentUser = 'bob';
  const authentication = TestBed.inject(AuthenticationService);
  // Only the remembered password lets a user in. Once ada is removed the map gives undefined for
  // her, which equals no password string.
  vi.spyOn(authentication, 'findAuthenticatedUser').mockImplementation(({ userName, password }) =>
    of(remembered.get(userName) === password ? ({ userName, id: '7' } as never) : undefined),
  );
  // The argument is evaluated during the call, so the map changes at once and not on subscription.
  // void makes the Observable emit undefined.
  vi.spyOn(authentication, 'saveAuthenticatedUser').mockImplementation(({ userName, password }) =>
    of(void remembered.set(userName, password)),
  );
  vi.spyOn(authentication, 'removeAuthenticatedUser').mockImplementation(
    (userName) => void remembered.delete(userName),
  );
  const services: Partial<Record<ServiceName, object>> = {
    authenticationService: authentication,
    queryService: { setCredentials: vi.fn(), get: request },
    awsService: {
      isAsking,
      setResourceIdentifies: vi.fn(),
      getKeptUsername: () => currentUser,
      // The assignment sits inside the text: resumeUser('7') makes "7" the current user and
      // returns "kept token of 7".
      resumeUser: (id: string) => `kept token of ${(currentUser = id)}`,
      // The call answers nothing by itself. It stores a function, and a test decides when the pool
      // replies, or whether it does.
      authenticateUserPool: (
        _name: string,
        _password: string,
        callback: typeof answerSignIn,
        isAwaited: () => boolean,
      ) =>
        (answerSignIn = (failure, ...answer) => {
          // isAwaited is asked when the answer comes, not when the question was put. A late answer
          // leaves currentUser as it is, but still reaches the callback below.
          if (!failure && isAwaited()) {
            currentUser = '7';
          }
          callback(failure, ...answer);
        }),
    },
    updateStoreService: { setData },
  };
  Object.entries(services).forEach(([name, service]) =>
    StaticServiceAccessor.setService(name as ServiceName, service),
  );
});

type CheckType = 'UserAuthenticatedBasic' | 'UserAuthenticatedCognito';

async function start(type: CheckType, password = 'engine', context = {}): Promise<Outcome> {
  // username and password are expressions, so both need quotes of their own: JSON.stringify turns
  // engine into "engine".
  const values = {
    type,
    username: "'ada'",
    password: JSON.stringify(password),
    checkUrl: 'http://server/me',
  };
  const outcome = execute('CheckCondition', values, context);
  // What the check needs is loaded with the first one.
  await vi.dynamicImportSettled();
  // This also lets pending promises settle, so the check has put its question before start
  // returns.
  await vi.advanceTimersByTimeAsync(1);
  return outcome;
}

/**
 * The default of 100 milliseconds is for answers that come at once. For a silent server the tests
 * pass 10_000, after which the check has given up waiting.
 */
async function check(
  type: CheckType,
  { password = 'engine', context = {} as Context, milliseconds = 100, answer = () => {} } = {},
): Promise<string | undefined> {
  const outcome = await start(type, password, context);
  answer();
  await vi.advanceTimersByTimeAsync(milliseconds);
  // Looked at first, so that a failed run shows its error and not merely a missing complement.
  expect(outcome.error).toBeUndefined();
  return outcome.reports[0]?.resultComplement;
}

/**
 * The outer function fits mockImplementation, so each request gets a new failing Observable.
 * Status 0 is what Angular reports when no response arrived.
 */
const refuse = (status: number) => () => throwError(() => new HttpErrorResponse({ status }));

// A refusal with 401 or 403 makes ada forgotten, while 404 turns her away but keeps her password.
// With 429, 500, 0 or silence the remembered password decides: "engine" passes and "x" does not.
// When the server accepts "new", it replaces "engine".
it.each([
  {
    server: 'accepts',
    reply: () => of({}),
    password: 'new',
    gives: 'online-success',
    keeps: 'new',
  },
  { server: 'refuses', reply: refuse(401), gives: 'online-error', keeps: undefined },
  { server: 'locks out', reply: refuse(403), gives: 'online-error', keeps: undefined },
  { server: 'is another one', reply: refuse(404), gives: 'online-error', keeps: 'engine' },
  { server: 'is busy', reply: refuse(429), gives: 'offline-success', keeps: 'engine' },
  { server: 'fails', reply: refuse(500), gives: 'offline-success', keeps: 'engine' },
  { server: 'cannot be reached', reply: refuse(0), gives: 'offline-success', keeps: 'engine' },
  { server: 'fails', reply: refuse(500), password: 'x', gives: 'offline-error', keeps: 'engine' },
  { server: 'is silent', reply: () => NEVER, gives: 'timeout-success', keeps: 'engine' },
  {
    server: 'is silent',
    reply: () => NEVER,
    password: 'x',
    gives: 'timeout-error',
    keeps: 'engine',
  },
  {
    server: 'is not asked',
    reply: refuse(401),
    password: '',
    gives: 'nocredentials-error',
    keeps: 'engine',
  },
])('Basic: $gives when the server $server', async ({ reply, password, gives, keeps }) => {
  request.mockImplementation(reply);
  // The full wait matters for the silent server only; the other rows are decided earlier.
  expect(await check('UserAuthenticatedBasic', { password, milliseconds: 10_000 })).toBe(gives);
  expect(remembered.get('ada')).toBe(keeps);
  expect(remembered.get('bob')).toBe('builder');
});

it('asks nobody but the remembered users without a connection', async () => {
  phone.device.connection = 'none';
  expect(await check('UserAuthenticatedBasic')).toBe('offline-success');
  // The wrong password shows that the remembered users are really consulted, and that being
  // offline lets nobody in by itself.
  expect(await check('UserAuthenticatedCognito', { password: 'x' })).toBe('offline-error');
  expect(request).not.toHaveBeenCalled();
});

// Of these failures only NotAuthorizedException makes ada forgotten. A network error, or an error
// that is no answer of the pool, leaves the decision to the remembered password. The demand for a
// new password turns her away but keeps the old one.
it.each([
  { failure: { code: 'NotAuthorizedException' }, gives: 'online-error', keeps: undefined },
  { failure: { code: 'NetworkError' }, gives: 'offline-success', keeps: 'engine' },
  { failure: new TypeError('no JSON'), gives: 'offline-success', keeps: 'engine' },
  { failure: new Error('new password required'), gives: 'online-error', keeps: 'engine' },
])('user pool: $gives after $failure', async ({ failure, gives, keeps }) => {
  // answerSignIn has to be read inside the function, since it is assigned only when the check
  // calls the pool.
  const answer = () => answerSignIn(failure as Error, null);
  expect(await check('UserAuthenticatedCognito', { answer })).toBe(gives);
  expect(remembered.get('ada')).toBe(keeps);
});

it('tells the run and the store who signed in', async () => {
  // A token left from another user must be gone after the sign-in, or it could be taken for the
  // new user's.
  StaticConfig.lastGetCognitoToken = { token: 'of somebody else', timestamp: 0 };
  const context: Context = {};
  const answer = () => answerSignIn(null, session);
  expect(await check('UserAuthenticatedCognito', { context, answer })).toBe('online-success');
  // userName and password are the credentials that were given, name and id come from the payload
  // of the token.
  expect(context.loginData).toEqual({ userName: 'ada', password: 'engine', name: 'Ada', id: '7' });
  expect(setData).toHaveBeenCalledWith('cognitoToken', 'the token', true);
  expect(StaticConfig.lastGetCognitoToken).toBeNull();
});

it.each([
  { way: 'offline', password: 'engine', user: '7', tokens: ['kept token of 7'] },
  { way: 'timeout', password: 'engine', user: '7', tokens: ['kept token of 7'] },
  { way: 'offline', password: 'x', user: 'bob', tokens: [] },
  { way: 'timeout', password: 'x', user: 'bob', tokens: [] },
])('$way with $password: from then on, $user sends', async ({ way, password, user, tokens }) => {
  // Without a connection the check decides at once. With wifi it asks the pool, which stays silent
  // until the time is up.
  phone.device.connection = way === 'offline' ? 'none' : 'wifi';
  StaticConfig.lastGetCognitoToken = { token: 'of somebody', timestamp: 0 };
  await check('UserAuthenticatedCognito', { password, milliseconds: 10_000 });
  expect(currentUser).toBe(user);
  // With the right password the session kept for id 7 is resumed and its token stored. With "x"
  // nothing is stored, and bob stays the current user.
  expect(setData.mock.calls.map(([, token]) => token as string)).toEqual(tokens);

  // What the pool answers too late is kept for the next time, and changes nothing now.
  if (way === 'timeout') {
    // eve plays a user who has come since. The late answer must neither replace her nor store
    // another token, so the number of setData calls stays the same; only the remembered password
    // becomes "chosen".
    currentUser = 'eve';
    answerSignIn(null, session, 'chosen');
    expect([currentUser, setData.mock.calls.length]).toEqual(['eve', tokens.length]);
    expect(remembered.get('ada')).toBe('chosen');
  }
});

it('remembers the password that the user has chosen, not the one before', async () => {
  const context: Context = {};
  const answer = () => answerSignIn(null, session, 'chosen');
  await check('UserAuthenticatedCognito', { context, answer });
  expect([remembered.get('ada'), context.loginData?.password]).toEqual(['chosen', 'chosen']);
  // The chosen password is not the one the action was given, and has to count as a secret too.
  expect(TypedSecrets.isSecret('password', 'chosen')).toBe(true);
});

it('waits for a user who chooses a new password, and for the pool after that', async () => {
  const outcome = await start('UserAuthenticatedCognito');
  // Time does not count while the user is being asked, so the 60 seconds do not end the check. The
  // wait for the pool begins anew afterwards, and an answer after 9 seconds is still in time.
  isAsking.next(true);
  await vi.advanceTimersByTimeAsync(60_000);
  isAsking.next(false);
  await vi.advanceTimersByTimeAsync(9_000);
  answerSignIn(null, session);
  await vi.advanceTimersByTimeAsync(1);
  expect(outcome.reports).toMatchObject([{ resultComplement: 'online-success' }]);
});
