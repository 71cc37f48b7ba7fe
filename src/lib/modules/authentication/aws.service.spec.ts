/*
 * Checks whose session the Cognito services return when projects, pools and late answers mix.
 * `keepSession` writes tokens straight into the simulated phone under the keys that the provider's
 * library reads, and `readName` asks for the session and takes the name from its access token, so
 * users can be seeded without a sign-in. Tokens that end in the future are used as they are, while
 * expired ones make the library try a renewal. The configuration and the spies are shared state,
 * which is reset after each test.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { storeInstallation } from '#lib/shared/environment/installation';
import { CognitoIdentity } from '#lib/config-management/model/global-pieces/cognito-identity';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { useTestPlatform } from '../../../platform/testing/test-platform';
import { AwsService } from './aws.service';
import { DesignerAwsService } from '#lib/config-management/online/designer-aws.service';

const phone = useTestPlatform();
const poolOf = (clientId: string) =>
  new CognitoIdentity({ userPoolId: 'region_Pool', clientId, apiURL: 'http://pool' });

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  TestBed.configureTestingModule({
    providers: [provideHttpClient(), provideHttpClientTesting(), provideTranslateService()],
  });
  // No test chooses a pool for the designers' service, so it has to find it here.
  storeInstallation({ designerPool: poolOf('designers') });
});

afterEach(() => {
  vi.restoreAllMocks();
  StaticConfig.config = StaticConfig.getBaseEmpty();
});

/** A token that ends in so many seconds. */
function tokenOf(userName: string, seconds: number): string {
  // Token times are in seconds, not milliseconds; negative `seconds` give a token that has already
  // expired.
  const now = Math.floor(Date.now() / 1000);
  const claims = { username: userName, iat: now, exp: now + seconds };
  // Just the middle part is filled, since the library reads the claims there and does not verify
  // the signature.
  return `.${btoa(JSON.stringify(claims))}.`;
}

/**
 * `owner` is the first part of the key and separates the stores: 'user' for projects, 'designer'
 * for designers.
 */
function keepSession(owner: string, clientId: string, userName: string, seconds: number): void {
  const prefix = `${owner}/CognitoIdentityServiceProvider.${clientId}.`;
  // One entry per client, so of several users seeded for the same pool the last becomes the
  // current one.
  phone.tokens.set(`${prefix}LastAuthUser`, userName);
  for (const name of ['idToken', 'accessToken']) {
    phone.tokens.set(`${prefix}${userName}.${name}`, tokenOf(userName, seconds));
  }
  // With this token the library attempts a renewal of expired ones; without it, it would give up
  // at once.
  phone.tokens.set(`${prefix}${userName}.refreshToken`, 'renewal');
}

const readName = async (service: AwsService) => {
  const session = await firstValueFrom(service.loadUserSession());
  return session.getAccessToken().payload['username'] as string;
};

it('keeps the users of projects and the designer apart', async () => {
  const [users, designers] = [AwsService, DesignerAwsService].map((type) => TestBed.inject(type));
  keepSession('user', 'shop', 'ann', 60);
  // A project may name the pool of the designers, and yet has nothing of theirs.
  keepSession('designer', 'designers', 'dora', 60);
  users.setResourceIdentifies(poolOf('shop'));
  expect([await readName(users), await readName(designers)]).toEqual(['ann', 'dora']);
  users.setResourceIdentifies(poolOf('designers'));
  await expect(readName(users)).rejects.toThrow('no user');

  // Signing the designer out must leave the tokens of the project's user alone, as the last check
  // shows.
  TestBed.inject(DesignerAwsService).signOut();
  await expect(readName(designers)).rejects.toThrow('no user');
  users.setResourceIdentifies(poolOf('shop'));
  expect(await readName(users)).toBe('ann');
});

it('knows its user, but has no session, when tokens expire without a connection', async () => {
  phone.device.connection = 'none';
  const request = vi.spyOn(globalThis, 'fetch');
  const service = TestBed.inject(AwsService);
  service.setResourceIdentifies(poolOf('shop'));
  // Expired a minute ago, so a renewal is due, yet without a connection no request may go out. The
  // name survives the failure.
  keepSession('user', 'shop', 'ann', -60);
  await expect(readName(service)).rejects.toThrow('error during getting user');
  expect(service.getKeptUsername()).toBe('ann');
  expect(request).not.toHaveBeenCalled();
});

it('goes on with whoever was let in last, in each project', async () => {
  const service = TestBed.inject(AwsService);
  service.setResourceIdentifies(poolOf('shop'));
  keepSession('user', 'shop', 'ann', 60);
  keepSession('user', 'shop', 'bob', 60);
  StaticConfig.config.code = 'orders';
  // Nobody was let in for this project yet, so the user whom the library noted last counts.
  expect(await readName(service)).toBe('bob');
  // The 17 characters encode to six groups of four, the last one padded. The token goes on after
  // them, so that group differs and is cut off; the first 15 characters are compared.
  expect(service.resumeUser('ann')).toContain(btoa('{"username":"ann"').slice(0, -4));
  StaticConfig.config.code = 'lifts';
  // A project without a choice of its own takes whoever was let in last elsewhere, here ann; bob,
  // let in next, does not replace her in `orders`.
  expect(await readName(service)).toBe('ann');
  service.resumeUser('bob');
  StaticConfig.config.code = 'orders';
  expect(await readName(service)).toBe('ann');
  // A user without tokens becomes current all the same, so the failure comes from the session and
  // is not 'no user'.
  service.resumeUser('new here');
  await expect(readName(service)).rejects.toThrow('error during getting user');
});

it('keeps the current user when the tokens of the one before are renewed late', async () => {
  const service = TestBed.inject(AwsService);
  service.setResourceIdentifies(poolOf('shop'));
  keepSession('user', 'shop', 'bob', 60);
  // Seeded after bob, so ann is current, and her expired tokens force the renewal.
  keepSession('user', 'shop', 'ann', -60);
  const [IdToken, AccessToken] = [tokenOf('ann', 60), tokenOf('ann', 60)];
  // Keeps the pool's answer back until the test has let somebody else in.
  let answer!: (response: Response) => void;
  const request = vi
    .spyOn(globalThis, 'fetch')
    .mockReturnValue(new Promise((resolve) => (answer = resolve)));
  const renewal = readName(service);
  // The renewal must be under way before bob is let in, or it might not be ann's.
  await vi.waitFor(() => expect(request).toHaveBeenCalled());
  service.resumeUser('bob');
  answer(Response.json({ AuthenticationResult: { IdToken, AccessToken } }));
  // The late answer still belongs to ann's call, but storing her tokens must not make her current
  // again.
  expect(await renewal).toBe('ann');
  expect(await readName(service)).toBe('bob');
});

it('asks the service beside the pool who the user is', async () => {
  const service = TestBed.inject(DesignerAwsService);
  const user = firstValueFrom(service.getInfoApiUserPools('the token'));
  // `firstValueFrom` has subscribed already, so the request is pending. Awaiting `user` before the
  // flush would never end.
  const question = TestBed.inject(HttpTestingController).expectOne('http://pool/cup');
  expect(question.request.headers.get('Authorization')).toBe('the token');
  question.flush({ Items: [{ name: 'Ann' }] });
  expect(await user).toEqual({ name: 'Ann' });
});
