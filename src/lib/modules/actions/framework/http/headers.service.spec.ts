import { TestBed } from '@angular/core/testing';
import type { CognitoUserSession } from 'amazon-cognito-identity-js';
import { firstValueFrom, of } from 'rxjs';
import { ApiHeader } from '#lib/config-management/model/global-pieces/api-header';
import { CognitoIdentity } from '#lib/config-management/model/global-pieces/cognito-identity';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import type { AwsService } from '#lib/authentication/aws.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { EvalService } from '#lib/dynamic/expressions/eval.service';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { HeadersService } from './headers.service';
import type {} from './headers.service';

const ann = { userName: 'ann', password: 'secret' };
const credentials = of(ann);
const basic = `Basic ${btoa('ann:secret')}`;
const cloud = {
  userPoolId: 'pool',
  clientId: 'client',
  paranoia: 7,
  identityPool: 'identities',
  apiURL: 'http://users',
  region: 'here',
};

let sessionToken: string | null;
/** Whom the last sign-in let in. */
let currentUser: string | null;
let headersService: HeadersService;

beforeEach(() => {
  sessionToken = null;
  currentUser = null;
  TestBed.configureTestingModule({
    providers: [
      { provide: EvalService, useValue: {} },
      { provide: AccessStoreService, useValue: { getCognitoToken: () => of(sessionToken) } },
    ],
  });
  headersService = TestBed.inject(HeadersService);
});
afterEach(() => {
  StaticConfig.lastGetCognitoToken = null;
  StaticServiceAccessor.instanciatedServices.clear();
  vi.useRealTimers();
});

function configure(apiHeader: Partial<ApiHeader>, identity: Partial<CognitoIdentity> = {}): void {
  StaticConfig.config.globalConfigDecoded = {
    apiHeader: new ApiHeader(apiHeader),
    cognitoIdentity: new CognitoIdentity(identity),
  } as ProjectGlobalConfig;
}

const own = (key: string, value = 'own') => ({ key, value });
it.each([
  [{}, {}, { Authorization: [basic] }],
  [{ authenticationKey: 'Authorization' }, {}, { Authorization: [basic] }],
  [
    { authenticationKey: 'X-Key', headers: [own('Authorization')] },
    {},
    { 'X-Key': [basic], Authorization: ['own'] },
  ],
  [
    { authenticationKey: 'X-Key', headers: [own('X-Key')] },
    {},
    { Authorization: [basic], 'X-Key': ['own'] },
  ],
  [
    { headers: [own('X-A', '1'), own('X-A', '2')] },
    cloud,
    { Authorization: ['t'], 'X-A': ['1', '2'] },
  ],
  [{ authenticationKey: 'X-Key' }, cloud, { Authorization: ['t'] }],
  [{}, { ...cloud, paranoia: 0 }, { Authorization: [basic] }],
])('makes of %j and the identity %j the headers %j', async (apiHeader, identity, expected) => {
  configure(apiHeader, identity);
  StaticConfig.lastGetCognitoToken = { token: 't', timestamp: 0 };
  const headers = await firstValueFrom(headersService.getHeaders(credentials));
  expect(Object.fromEntries(headers.keys().map((key) => [key, headers.getAll(key)]))).toEqual(
    expected,
  );
});

it('makes no headers for the cloud before anybody signed in', async () => {
  configure({}, cloud);
  await expect(firstValueFrom(headersService.getHeaders(credentials))).rejects.toThrow('token');
});

it.each([
  { age: 599, session: 'session', used: 'cached' },
  { age: 600, session: 'session', used: 'session' },
  { age: 600, session: null, used: 'new for ann, secret' },
])('uses the $used token after $age seconds', async ({ age, session, used }) => {
  vi.useFakeTimers({ now: 1_000_000_000 });
  sessionToken = session;
  StaticConfig.lastGetCognitoToken = { token: 'cached', timestamp: 1_000_000 - age };
  signInWith((userName, password, callback) => callback(null, sessionOf(userName, password)));
  await firstValueFrom(headersService.setCognitoToken(credentials));
  const timestamp = used === 'cached' ? 1_000_000 - age : 1_000_000;
  expect(StaticConfig.lastGetCognitoToken).toEqual({ token: used, timestamp });
});

it('fails when the cloud refuses the sign-in', async () => {
  signInWith((_userName, _password, callback) => callback(new Error('refused'), null));
  const signedIn = firstValueFrom(headersService.setCognitoToken(credentials));
  await expect(signedIn).rejects.toThrow('cognito auth failure');
});

it('takes no token of anybody else than the user who was let in', async () => {
  vi.useFakeTimers();
  signInWith((userName, password, callback) => callback(null, sessionOf(userName, password)));
  const getToken = () => firstValueFrom(headersService.createCloudToken(ann));
  expect(await getToken()).toBe('new for ann, secret');
  currentUser = 'bob';
  await expect(getToken()).rejects.toThrow('cognito auth failure');

  sessionToken = 'of bob';
  const tokens = headersService.createCloudToken(ann);
  expect(await firstValueFrom(tokens)).toBe('of bob');
  [currentUser, sessionToken] = ['eve', 'of eve'];
  expect(await firstValueFrom(tokens)).toBe('of bob');
  vi.advanceTimersByTime(600_000);
  await expect(firstValueFrom(tokens)).rejects.toThrow('Another user');
});

function signInWith(authenticateUserPool: AwsService['authenticateUserPool']): void {
  const getKeptUsername = () => currentUser;
  StaticServiceAccessor.setService('awsService', { authenticateUserPool, getKeptUsername });
}

function sessionOf(userName: string, password: string): CognitoUserSession {
  const token = {
    getJwtToken: () => `new for ${userName}, ${password}`,
    payload: { 'cognito:username': userName },
  };
  return { getIdToken: () => token } as never;
}
