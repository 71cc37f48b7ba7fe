import { HttpHeaders } from '@angular/common/http';
import { TestBed } from '@angular/core/testing';
import type { CognitoUserSession } from 'amazon-cognito-identity-js';
import { NEVER, Subject, of, throwError } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConnectionService } from './connection.service';
import { DesignerAwsService } from './designer-aws.service';
import { SERVER, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';

useTestPlatform();

let designer: Witness;
let hasSession: boolean;
let refusal: Error;

const session = { getIdToken: () => ({ getJwtToken: () => 'x.y.z' }) } as CognitoUserSession;
const signIn: Partial<DesignerAwsService> = {
  // The flag is read at each call, so a test can lose the session halfway through.
  loadUserSession: () => (hasSession ? of(session) : throwError(() => refusal)),
  authenticateUserPool: (_name, password, callback) =>
    password === 'right' ? callback(null, session) : callback(new Error('Wrong password'), null),
  // Success and failure both come with a null result, so only the first argument tells them apart.
  resetPassword: (old, _new, callback) =>
    callback(old === 'right' ? null : new Error('Wrong password'), null),
  getKeptUsername: () => 'camille',
  signOut: () => void (hasSession = false),
  getAccessHeaders: (token) => new HttpHeaders({ Authorization: token }),
  getInfoApiUserPools: () => of({ name: 'Camille' }),
  // Never emits, so a connection that waited for this answer would not come about.
  postInfoApiUserPools: () => NEVER,
};

beforeEach(() => {
  hasSession = false;
  refusal = new Error('no user');
  designer = startDesigner({ provide: DesignerAwsService, useValue: signIn });
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
});
afterEach(() => vi.restoreAllMocks());

/**
 * Answers the one pending project request. expectOne throws when there is none or more than one,
 * so call this once for each sign-in that gets as far as the projects.
 */
function answerProjects(status = 200): void {
  const request = designer.http.expectOne(`${SERVER}/project/get-all`);
  expect(request.request.headers.get('Authorization')).toBe('x.y.z');
  request.flush([{ code: 'a', name: 'A', secret: 1 }], { status, statusText: '-' });
}

it('connects by itself while the browser keeps a session, until the designer signs out', () => {
  // Set before the service is injected, because it looks for a kept session as soon as it is
  // created.
  hasSession = true;
  const connection = TestBed.inject(ConnectionService);
  const signals: boolean[] = [];
  connection.connectionObs.subscribe((isConnected) => signals.push(isConnected));
  // A session alone is not enough: the service counts as connected once the projects have arrived.
  expect(connection.isConnected).toBe(false);
  answerProjects();
  expect(connection).toMatchObject({
    isConnected: true,
    projectList: [{ code: 'a', name: 'A' }],
    user: { name: 'Camille' },
  });

  connection.logout();
  expect(connection).toMatchObject({ isConnected: false, token: null, user: null });
  expect([hasSession, signals]).toEqual([false, [true, false]]);
  expect(StaticConfig.configLoading.value).toBe('no');
});

it.each([
  { password: 'wrong', error: 'Wrong password' },
  { password: 'right', status: 401, error: 'Erreur : username ou mot de passe incorrect' },
  { password: 'right', status: 500, error: 'Erreur : veuillez réessayer ultérieurement' },
])('says why nobody is connected: $error', ({ password, status, error }) => {
  const connection = TestBed.inject(ConnectionService);
  connection.login('camille', password);
  // A wrong password sends no project request, so there is nothing to answer in that case.
  if (status) {
    answerProjects(status);
  }
  expect(connection).toMatchObject({ isConnected: false, error });
  // The same service tries again, which shows that a failure doesn't block the next login and that
  // its message is cleared.
  connection.login('camille', 'right');
  answerProjects();
  expect(connection).toMatchObject({ isConnected: true, error: '' });
});

it.each<{ session: string; cause?: object; agrees?: boolean; asked: number; seen: string[] }>([
  {
    session: 'is refused',
    cause: { code: 'NotAuthorizedException' },
    agrees: true,
    asked: 1,
    seen: ['new token', 'new token'],
  },
  {
    session: 'is refused, and nobody signs in',
    cause: { code: 'NotAuthorizedException' },
    asked: 1,
    seen: ['refused', 'refused'],
  },
  {
    session: "can't be asked for",
    cause: { code: 'NetworkError' },
    asked: 0,
    seen: ['refused', 'refused'],
  },
])('has a designer whose session $session sign in once', ({ cause, agrees, asked, seen }) => {
  hasSession = true;
  const connection = TestBed.inject(ConnectionService);
  answerProjects();
  // The session is lost only after the connection stands, so it is the renewal that meets the
  // refusal.
  hasSession = false;
  refusal = new Error('refused', { cause });
  // Stays unanswered until both renewals are waiting. That is how two requests come to share one
  // question: asked is 1, yet seen has two entries.
  const answers = new Subject<boolean>();
  connection.askToSignIn = vi.fn(() => answers);
  const results: string[] = [];
  for (let request = 0; request < 2; request++) {
    connection.renewSession().subscribe({
      next: () => results.push('new token'),
      error: ({ message }: Error) => results.push(message),
    });
  }
  // A missing agrees counts as a no. After a NetworkError nobody was asked, so this reaches no
  // one.
  answers.next(!!agrees);
  expect(results).toEqual(seen);
  expect(connection.askToSignIn).toHaveBeenCalledTimes(asked);
  // Even a failed renewal leaves the designer connected.
  expect(connection.isConnected).toBe(true);
});

it('says how a change of the password went', () => {
  const connection = TestBed.inject(ConnectionService);
  connection.resetPassword('wrong', 'Abcdef1!');
  expect([connection.error, designer.notices]).toEqual(['Wrong password', []]);
  connection.resetPassword('right', 'Abcdef1!');
  expect([connection.error, designer.notices]).toEqual(['', ['Mot de passe modifié']]);
});
