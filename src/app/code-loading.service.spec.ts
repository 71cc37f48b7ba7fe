/*
 * Tests how the phone chooses, fetches, checks and starts a player library, from the version
 * lookup to the navigation or restart that follows. Each test opens the phone with open(),
 * triggers a first load or a reload, and then plays the server with answer(). Outcomes are read
 * from the mocked navigate, buildShell and destroy, the toasts, the failures sent to the init
 * screen and the files on the phone. Packages are really signed, with a key pair made once for the
 * run. Calling open() again within a test is a second start that finds what the first one stored.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import type { MockInstance } from 'vitest';
import type { NgModuleRef } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { Router, provideRouter } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { storeInstallation } from '#lib/shared/environment/installation';
import { environment } from '../environments/environment';
import { useTestPlatform } from '../platform/testing/test-platform';
import { BUILD_SHELL, CodeLoadingService } from './code-loading.service';
import { signPackage } from './packages/code-package';
import { PackageFiles } from './packages/package-files';
import { PlayerLibrary } from './packages/player-library';
import { StaticLoadingError } from './static-loading-error';
import { Utils } from './utils';

/**
 * The project code "a b" has a space, so this address matches only if the service encodes it, as
 * a%20b.
 */
const LOOKUP = 'http://server/config/a%20b/get-js-code-version/PROD?appVersion=100';
const PACKAGE = 'http://server/package';

const phone = useTestPlatform();
let packageKey: string;
let privateKey: Uint8Array<ArrayBuffer>;
let navigate: MockInstance<Router['navigate']>;
let buildShell: () => Promise<void>;
let destroy: () => void;
let http: HttpTestingController;
/** What the init screen heard. */
let failures: unknown[];

// Subscribed once for the whole run. The callback reads the variable at each failure, so the list
// that beforeEach puts there is the one filled.
StaticLoadingError.errorSubj.subscribe((failure) => failures.push(failure));

/** The service of a phone that was just opened: what only lived in memory is gone. */
function open(mode = 'webLoading'): CodeLoadingService {
  environment.defaultLoadingCodeMode = mode;
  // A static field outlives the reset of the TestBed, so it is cleared by hand. The phone's files
  // and settings stay.
  Object.assign(PackageFiles, { checked: undefined });
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideRouter([]),
      provideHttpClient(),
      provideHttpClientTesting(),
      provideTranslateService(),
      { provide: BUILD_SHELL, useValue: buildShell },
      CodeLoadingService,
    ],
  });
  // Replaced before the service exists, because no routes are registered and a real navigation to
  // "main" would be rejected.
  navigate = vi.spyOn(TestBed.inject(Router), 'navigate').mockResolvedValue(true);
  // AppModule is not built here, so nothing else would set the reference that a restart destroys.
  CodeLoadingService.lastBootstrappedModule = { destroy } as unknown as NgModuleRef<unknown>;
  http = TestBed.inject(HttpTestingController);
  return TestBed.inject(CodeLoadingService);
}

/**
 * The library has just the module that a reload reads to learn which version runs: packageOf('v1')
 * yields one whose jsCodeVersionId is "v1". It needs the private key, so it works only after
 * beforeAll.
 */
function packageOf(versionId: string): Promise<string> {
  const library = `{ StaticConfig: { jsCodeVersionId: '${versionId}' } }`;
  const code = `exports.modules = { 'config-management/state/static-config': ${library} };`;
  return signPackage({ versionId, code }, privateKey);
}

/** Answers the lookup, and the download when there is one. */
async function answer(versionCodeId: string, text?: string): Promise<void> {
  // The lookup goes out during the call that starts the load, so it is expected at once. Both
  // systems get the same address, so it does not matter which one the test phone has.
  http.expectOne(LOOKUP).flush({ versionCodeId, androidFile: PACKAGE, iosFile: PACKAGE });
  if (text !== undefined) {
    // The download follows asynchronous work, so expectOne is repeated until it stops throwing.
    (await vi.waitFor(() => http.expectOne(PACKAGE))).flush(text);
  }
}

const opened = () =>
  vi.waitFor(() => expect(navigate).toHaveBeenCalledWith(['main', 'loading-page']));

const toasts = () => phone.device.toasts.map(({ text }) => text);

/** Starts the phone with a version that it then keeps. */
async function startWith(versionId: string): Promise<CodeLoadingService> {
  const service = open();
  service.manageFirstLoad();
  await answer(versionId, await packageOf(versionId));
  await opened();
  // The mocked navigation never runs the route that would load the library. A later reload asks
  // the loaded one for its version, so it is loaded here.
  await PlayerLibrary.load();
  return service;
}

beforeAll(async () => {
  const algorithm = { name: 'ECDSA', namedCurve: 'P-256' };
  // The keys must be extractable: the public one goes into the installation as base64, the private
  // one signs the test packages.
  const key = await crypto.subtle.generateKey(algorithm, true, ['sign', 'verify']);
  const publicKey = new Uint8Array(await crypto.subtle.exportKey('spki', key.publicKey));
  privateKey = new Uint8Array(await crypto.subtle.exportKey('pkcs8', key.privateKey));
  packageKey = btoa(String.fromCharCode(...publicKey));
});

beforeEach(() => {
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  storeInstallation({ packageKey });
  // open() passes on the function that is set when it runs, so a fresh mock has to be there before
  // each test calls it.
  buildShell = vi.fn(() => Promise.resolve());
  destroy = vi.fn();
  failures = [];
  Object.assign(environment, {
    configUrl: 'http://server',
    defaultProjectCode: 'a b',
    defaultProjectTag: 'PROD',
  });
});

afterEach(() => vi.restoreAllMocks());

describe('the first load', () => {
  it('starts the library that the application carries, without a request', () => {
    // This mode runs no packages, so navigation starts within the call and needs no waiting.
    open('localLazyLoad').manageFirstLoad();
    expect(navigate).toHaveBeenCalledExactlyOnceWith(['main', 'loading-page']);
    http.verify();
  });

  it('downloads a version once', async () => {
    await startWith('v1');
    expect(PlayerLibrary.getModule('config-management/state/static-config')).toEqual({
      StaticConfig: { jsCodeVersionId: 'v1' },
    });
    // The second start is given a version but no package text. A repeated download would stay
    // unanswered and make verify fail.
    open().manageFirstLoad();
    await answer('v1');
    await opened();
    http.verify();
  });

  it('starts without the server once it knows the version of the project', async () => {
    await startWith('v1');
    // The stored versions are found by code and tag joined with a hyphen. What startWith recorded
    // under "loading" is carried over, so only the known versions change.
    const configsInfos = { 'a b-PROD': { projectCodeVersion: { versionCodeId: 'v1' } } };
    const { loading } = JSON.parse(phone.settings.get('localStorageConfig') ?? '');
    phone.settings.set('localStorageConfig', JSON.stringify({ loading, configsInfos }));
    open().manageFirstLoad();
    // With the lookup failed, the version comes from the settings: v1, whose package is already on
    // the phone.
    http.expectOne(LOOKUP).error(new ProgressEvent('error'));
    await opened();
    expect([toasts(), failures]).toEqual([[], []]);
  });

  // Only the first occurrence changes and the length stays the same, so a check of the size alone
  // would not notice.
  const changeOneByte = (text: string): string => text.replace('exports', 'exportz');
  // In the third case the signature is genuine, but the package names v1 while the lookup promised
  // v2. The last column is the end of the toast's key.
  it.each([
    ['is changed by one byte', async () => changeOneByte(await packageOf('v2')), 'refused'],
    ['arrives in half', async () => (await packageOf('v2')).slice(0, 150), 'refused'],
    ['is an older one under a new name', () => packageOf('v1'), 'refused'],
    ['does not arrive', () => undefined, 'lost'],
  ])('goes on with the version before when a package %s', async (_, getText, reason) => {
    await startWith('v1');
    open().manageFirstLoad();
    const text = await getText();
    await answer('v2', text);
    // Without a text, answer() has dealt with the lookup only, so the download is still open and
    // is made to fail here.
    if (text === undefined) {
      (await vi.waitFor(() => http.expectOne(PACKAGE))).error(new ProgressEvent('error'));
    }
    await opened();
    expect(toasts()).toEqual([`code_package_${reason}`]);
    // The recorded package is still v1: a failed download or refused package must not replace the
    // one that can run.
    expect(Utils.getJSCodeUrl('webLoading')).toBe(PackageFiles.getPath('v1'));

    // The next start tries again.
    open().manageFirstLoad();
    await answer('v2', await packageOf('v2'));
    await opened();
    expect(Utils.getJSCodeUrl('webLoading')).toBe(PackageFiles.getPath('v2'));
  });

  it('fetches a stored package anew that was damaged since', async () => {
    await startWith('v1');
    const path = PackageFiles.getPath('v1');
    // Overwrites the file in place, so the phone still has a package under the right name, but its
    // content no longer fits the signature.
    await phone.files.write(path, new Blob([changeOneByte(await packageOf('v1'))]));
    open().manageFirstLoad();
    // Kept in a variable because signing the same code again can give another signature, and the
    // stored file is compared with exactly this text below.
    const text = await packageOf('v1');
    await answer('v1', text);
    await opened();
    expect(await (await phone.files.read(path))?.text()).toBe(text);
  });

  // No version was stored before, so there is no last package to fall back on. The second case
  // gives no download, as an id like "../v1" must not become a file's path.
  it.each([
    ['no server answers', () => http.expectOne(LOOKUP).error(new ProgressEvent('error'))],
    ['the version could be a path', () => answer('../v1')],
    [
      'the only package is not genuine',
      async () => answer('v1', changeOneByte(await packageOf('v1'))),
    ],
  ])('says on the init screen when it has nothing to run: %s', async (_, respond) => {
    open().manageFirstLoad();
    await respond();
    await vi.waitFor(() => expect(failures).toHaveLength(1));
    // Exactly one call also proves that the library was never opened. The failure is sent after
    // this navigation, so waiting for the failure is enough.
    expect(navigate).toHaveBeenCalledExactlyOnceWith(['app-init', 'no']);
    expect(phone.files.names()).toEqual([]);
  });

  it.each([
    { mode: 'localLazyLoad', shown: 'no such chunk' },
    { mode: 'webLoading', shown: 'App version not compatible with this projet.' },
  ])('says on the init screen why the library does not start, $mode', async ({ mode, shown }) => {
    const service = open(mode);
    // Only "main" fails. The init screen must still be reachable, since the failure is sent once
    // that navigation has succeeded.
    navigate.mockImplementation(async ([segment]) => {
      if (segment === 'main') {
        throw new Error('no such chunk');
      }
      return true;
    });
    service.manageFirstLoad();
    if (mode === 'webLoading') {
      await answer('v1', await packageOf('v1'));
    }
    await vi.waitFor(() => expect(String(failures[0])).toContain(shown));
  });
});

describe('a reload', () => {
  // The running version is v1. Only webLoading compares it with the needed one: v1 against v1 just
  // opens the library, v1 against v2 restarts. Other modes, even an unknown one, restart whatever
  // the version.
  it.each([
    { mode: 'webLoading', version: 'v1', restarts: false },
    { mode: 'webLoading', version: 'v2', restarts: true },
    { mode: 'webLoadingDebug', version: 'v1', restarts: true },
    { mode: 'localLazyLoad', version: 'v1', restarts: true },
    { mode: 'anything', version: 'v1', restarts: true },
  ])('for $version in mode $mode restarts: $restarts', async ({ mode, version, restarts }) => {
    const service = await startWith('v1');
    // Changed only after the start, which has to run in webLoading to get a package. The reload
    // reads the mode anew.
    environment.defaultLoadingCodeMode = mode;
    // Forgets the navigation of the start, which would otherwise satisfy opened() before the
    // reload has done anything.
    navigate.mockClear();
    service.routeCalled({ type: 'reload' });
    await answer(version, version === 'v1' ? undefined : await packageOf(version));
    if (restarts) {
      await vi.waitFor(() => expect(buildShell).toHaveBeenCalledOnce());
      expect(destroy).toHaveBeenCalledOnce();
    } else {
      await opened();
      expect(buildShell).not.toHaveBeenCalled();
    }
  });

  it('goes on with the running library when the new one is refused', async () => {
    const service = await startWith('v1');
    navigate.mockClear();
    service.routeCalled({ type: 'reload' });
    // The text is no signed package, so the service shows the toast and opens the running library
    // instead of restarting.
    await answer('v2', 'an error page');
    await opened();
    expect(toasts()).toEqual(['code_package_refused']);
    expect(buildShell).not.toHaveBeenCalled();
  });

  it('stays and says why when nobody knows the code version', () => {
    open().routeCalled({ type: 'reload' });
    http.expectOne(LOOKUP).error(new ProgressEvent('error'));
    // Neither the failed lookup nor the fallback to the settings waits for anything, so the
    // failure is there at once.
    expect(String(failures[0])).toContain('no jscode version stored for projectCode a b, tag PROD');
    expect(navigate).not.toHaveBeenCalled();
  });

  // Only the type "reload" acts. "no" is the address under which failures are shown, so it must
  // not trigger another lookup.
  it.each([{}, { type: 'no' }])('is not what the parameters %o ask for', (parameters) => {
    open().routeCalled(parameters);
    http.verify();
    expect(navigate).not.toHaveBeenCalled();
  });
});
