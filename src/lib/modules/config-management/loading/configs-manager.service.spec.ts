/*
 * Drives the real ConfigsManagerService and its collaborators through Angular's injector, with a
 * mock HTTP back end and a router whose navigateByUrl is stubbed. A test usually chooses a project
 * with a redirection, calls load to answer the requests, and then compares StaticConfig and the
 * services with what it expects. The nested tests build on openPage, which leaves a project in use
 * with its state saved, and then reload, restart or change the project. Services live as long as
 * one injector, whereas static fields and the global object outlast it, so the set-up and some
 * tests reset those by hand.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { provideRouter, Router } from '@angular/router';
import { provideTranslateService } from '@ngx-translate/core';
import { firstValueFrom } from 'rxjs';
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { NextLoading } from '#lib/config-management/loading/settings/next-loading';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import { expressionLibraries } from '#lib/dynamic/expressions/expression-libraries';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { Config } from '#lib/shared/config';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { DatabaseSQLService } from '#lib/storage/database/database-sql.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { UpdateStoreService } from '#lib/storage/store/update-store.service';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConfigsManagerService } from './configs-manager.service';
import { WaitingStateService } from './waiting-state.service';

/**
 * Writing nextLoading here gives the next load its instructions directly, without going through a
 * reload scenario.
 */
const holder = globalThis as { nextLoading?: NextLoading };
/**
 * The commit c1 reappears in the address of the version that load answers, so both have to change
 * together.
 */
const infoOf = (projectCode: string): ConfigInfo => ({
  projectCode,
  tag: 'PROD',
  configCommitId: 'c1',
  globalValues: [{ key: '%%SITE%%', value: 'north' }],
});
/**
 * versionOf reads this when it is called, so a test has to set it before it loads a project.
 */
let loginTest: string | undefined;
const versionOf = (projectCode: string) =>
  ({
    projectCode,
    configCommitId: 'c1',
    configRaw: {
      globalConfig: {
        class: 'ProjectGlobalConfig',
        object: {
          launchPage: 'home',
          apiBaseUrl: 'https://%%SITE%%.example',
          loginTest,
          globalVariables: [{ type: 'onTag', searchValue: '%%SITE%%' }],
        },
      },
      pages: [{ class: 'PageBasic', object: { route: 'home' } }],
      translations: { en: { title: 'Visits' } },
      css: { btn: { className: 'btn', properties: { color: { webValue: 'red' } } } },
    },
  }) as unknown as ConfigVersion;

useTestPlatform();
/**
 * Each start replaces both variables, so a reference taken before a restart belongs to the old
 * application.
 */
let manager: ConfigsManagerService;
let http: HttpTestingController;

beforeEach(() => {
  // Instructions left by an earlier test would make the first load of this one restore a state.
  delete holder.nextLoading;
  loginTest = undefined;
  StaticConfig.config = StaticConfig.getBaseEmpty();
  StaticConfig.currentDbName = undefined;
  StaticDecoder.configHelperDeclarations = [
    { name: 'ActionList', className: 'ActionList', definition: ActionList },
  ];
  // Sets the default project anew each time, because one test erases it.
  EnvironmentLoaderCommon.env = {
    ...EnvironmentLoaderCommon.env,
    configUrl: 'http://server',
    defaultProjectCode: 'start',
    defaultProjectTag: 'PROD',
  };
  start();
});
// One test switches to a phone, and the static target would otherwise stay so for the tests after
// it.
afterEach(() => (Config.PLATFORM_TARGET = 'web'));

/** Builds the application, as a restart does: what only lived in memory is gone. */
function start(): void {
  // TestBed refuses a new configuration once something has been injected, so a restart within a
  // test needs this reset. Static fields such as StaticConfig.currentDbName survive it.
  TestBed.resetTestingModule();
  TestBed.configureTestingModule({
    providers: [
      provideHttpClient(),
      provideHttpClientTesting(),
      provideRouter([]),
      provideTranslateService(),
    ],
  });
  // No routes are registered, so a real navigation to the reload address would be rejected. Every
  // restart needs its own spy, as the router is a new one.
  vi.spyOn(TestBed.inject(Router), 'navigateByUrl').mockResolvedValue(true);
  manager = TestBed.inject(ConfigsManagerService);
  http = TestBed.inject(HttpTestingController);
}

/**
 * Suits loads that ask for the tag PROD, since it expects exactly one request for that
 * information.
 */
async function load(
  code: string,
  info = infoOf(code),
  configVersion = versionOf(code),
): Promise<ConfigVersion> {
  // firstValueFrom subscribes at once, which sends the first request before expectOne looks for
  // it.
  const version = firstValueFrom(manager.loadConfigs());
  const infoUrl = `http://server/config/${code}/get-config-info-prod/PROD`;
  http.expectOne(({ url }) => url === infoUrl).flush(info);
  // Unlike expectOne, match also accepts that no request was made, so a load that gets its version
  // without the server passes too.
  http
    .match(`http://server/config/${code}/get-config-by-commit/c1`)
    .forEach((request) => request.flush(configVersion));
  // The promise may settle well after the flush, for instance when expression libraries have to be
  // fetched first.
  return version;
}

// A BehaviorSubject hands its present value to a new subscriber, which is why the recorded states
// begin with 'no'.
it('installs what the server sends', async () => {
  const states: string[] = [];
  StaticConfig.configLoading.subscribe((state) => states.push(state));
  const version = await load('start');
  const { config } = StaticConfig;
  expect(config).toMatchObject({ code: 'start', tag: 'PROD', configVersion: version });
  expect(config.globalConfigEdited?.apiBaseUrl).toBe('https://%%SITE%%.example');
  expect(config.globalConfigDecoded?.apiBaseUrl).toBe('https://north.example');
  expect(config.translations).toEqual({ en: { title: 'Visits' } });
  expect(config.cssString.web).toBe('.btn{color: red;}');
  expect(states).toEqual(['no', 'configLoaded']);
});

// The manager looks for library names both in the raw configuration and in the values of the tag,
// and each case puts the name in just one of them.
it.each([
  { place: 'a text of the project', api: 'rxjs.of("north")', site: 'north' },
  { place: 'a value of its tag', api: '%%SITE%%', site: 'rxjs.of("north")' },
])('has RxJS when $place names it', async ({ api, site }) => {
  const libraries = { ...expressionLibraries };
  // Empties the shared object itself, so only a fetch during the load can make it equal to the
  // copy again.
  expressionLibraries.rxjs = expressionLibraries.rxjsOperators = undefined;
  const version = versionOf('start');
  version.configRaw.globalConfig.object.apiBaseUrl = api;
  await load(
    'start',
    { ...infoOf('start'), globalValues: [{ key: '%%SITE%%', value: site }] },
    version,
  );
  expect(expressionLibraries).toEqual(libraries);
});

// Follows start, start, other: the second load finds the same project and clears nothing, while
// the third finds another one and clears both flows and visits.
it('keeps what pages share for the project that they belong to', async () => {
  const transfer = TestBed.inject(TransferService);
  await load('start');
  transfer.addFlowData('visit', { site: 12 });
  // The spy comes after the first load, because a manager that has loaded nothing yet also counts
  // its first project as a change.
  const forget = vi.spyOn(TestBed.inject(BackButtonService), 'forgetVisits');
  await load('start');
  expect(transfer.getFlowData()).toEqual({ visit: { site: 12 } });
  expect(forget).not.toHaveBeenCalled();
  ConfigLocalStorageService.setRedirectTo({ type: 'prod', projectCode: 'other', tag: 'PROD' });
  await load('other');
  expect(transfer.getFlowData()).toEqual({});
  expect(forget).toHaveBeenCalledOnce();
});

// The error surfaces through the observable, and the state remains 'no' because 'configLoaded' is
// sent only at the end of a successful load.
it('fails with the reason of the step that failed', async () => {
  EnvironmentLoaderCommon.env.defaultProjectCode = undefined;
  await expect(firstValueFrom(manager.loadConfigs())).rejects.toThrow(
    'default config code should be defined in project.json',
  );
  expect(StaticConfig.configLoading.value).toBe('no');
});

describe('the state of the application', () => {
  const pageData = { currentRoute: 'list', entryData: { visit: 7 }, flowData: {} };

  /** Uses the project up to the point where one of its pages is open. */
  async function openPage(code: string): Promise<void> {
    // The order matters: the project is loaded before its data is stored, and the database name is
    // set before saving, which reads it.
    ConfigLocalStorageService.setRedirectTo({ type: 'prod', projectCode: code, tag: 'PROD' });
    await load(code);
    TestBed.inject(UpdateStoreService).setData('site', 'north');
    TestBed.inject(TransferService).addFlowData('visit', { step: 2 });
    TestBed.inject(BackButtonService).saveInNavigationHistory('list', pageData);
    await firstValueFrom(TestBed.inject(DatabaseSQLService).initializeDataBase(`TA_${code}`));
    StaticConfig.currentDbName = `TA_${code}`;
    manager.saveCurrentAppStateInStore(pageData);
  }

  // Looks up the services at each call, since those from before a restart are not the ones in use
  // afterwards.
  const inMemory = () => ({
    site: TestBed.inject(AccessStoreService).getData('site', 'static'),
    flows: TestBed.inject(TransferService).getFlowData(),
    history: TestBed.inject(BackButtonService).getNavigationHistory(),
    database: StaticConfig.currentDbName,
  });

  // The new manager has no last project, so loading 'a' counts as a change and the saved data is
  // put back from storage.
  it('outlives a restart that the reload of its project needs', async () => {
    await openPage('a');
    manager.reloadCurrentAppState('ConfigManagerMultiLoadCode');
    // The navigation waits for the database to be initialized, so it does not happen within the
    // call.
    await vi.waitFor(() => expect(TestBed.inject(Router).navigateByUrl).toHaveBeenCalled());
    // This static field would outlive the restart and make the check of the database pass without
    // any restoring.
    StaticConfig.currentDbName = undefined;
    start();
    await load('a');
    expect(inMemory()).toEqual({
      site: 'north',
      flows: { visit: { step: 2 } },
      // The launch page opens, from where there is no way back.
      history: [],
      database: 'TA_a',
    });
  });

  // Loading 'start' without saving leaves the state of 'a' in place. The reload then empties the
  // configuration, and the null code shows that it has got that far.
  it('comes back from the picker of projects with its database', async () => {
    await openPage('a');
    ConfigLocalStorageService.setRedirectTo({ type: 'prod', projectCode: 'start', tag: 'PROD' });
    await load('start');
    expect(StaticConfig.currentDbName).toBeUndefined();
    manager.reloadCurrentAppState('ConfigManagerMultiLoadCode');
    await vi.waitFor(() => expect(StaticConfig.configCode).toBeNull());
    await load('a');
    expect(inMemory()).toMatchObject({ site: 'north', database: 'TA_a' });
  });

  describe('after the application has started anew', () => {
    /** The project keeps in memory who is signed in. */
    const signIn = (user: string, database: string) => {
      // The user and the database have to be in place before meet is called, because that is when
      // the held state is either put back or dropped.
      TestBed.inject(UpdateStoreService).setData('signedIn', user);
      StaticConfig.currentDbName = database;
      TestBed.inject(WaitingStateService).meet(true);
    };

    beforeEach(async () => {
      // Has to precede openPage, whose load builds the version with this test in it.
      loginTest = "accessStoreService.getData('signedIn', 'static')";
      await openPage('a');
      // openPage saves before anybody has signed in, so the state is saved a second time with ann
      // in it.
      TestBed.inject(UpdateStoreService).setData('signedIn', 'ann');
      manager.saveCurrentAppStateInStore(pageData);
      TestBed.inject(ConfigLocalStorageService).getSavedState();
      // Without this mark the saved state no longer counts as one of this run, so the reload asks
      // for the user first.
      delete (globalThis as { hasSavedState?: boolean }).hasSavedState;
      StaticConfig.currentDbName = undefined;
      start();
      manager.reloadCurrentAppState('ConfigManagerMultiLoadCode');
      await load('a');
      expect(inMemory()).toMatchObject({ site: undefined, flows: {}, database: undefined });
    });

    // The held state belongs to ann and TA_a: she gets 'north' and her flows back, whereas bob
    // with TA_b starts empty and remains the signed-in user.
    it.each([
      { user: 'ann', database: 'TA_a', site: 'north', flows: { visit: { step: 2 } } },
      { user: 'bob', database: 'TA_b', site: undefined, flows: {} },
    ])('waits for its user: $user', ({ user, database, site, flows }) => {
      signIn(user, database);
      expect(inMemory()).toMatchObject({ site, flows });
      expect(TestBed.inject(AccessStoreService).getData('signedIn', 'static')).toBe(user);
    });

    // Here TA_a is open before anyone signs in, so an equal database name says nothing about the
    // user, and bob must not receive ann's data.
    it('means nothing where all users have one database', () => {
      StaticConfig.currentDbName = 'TA_a';
      TestBed.inject(WaitingStateService).meet(false);
      signIn('bob', 'TA_a');
      expect(inMemory()).toMatchObject({ site: undefined, flows: {} });
    });
  });

  // The same manager loads 'a' again, so only the history is taken from the saved state. The newer
  // 'south' stays instead of the saved 'north'.
  it('brings the way back with the page that a reload returns to', async () => {
    await openPage('a');
    holder.nextLoading = { launchLive: false, restoreFromCurrentState: true, redirecTo: null };
    ConfigLocalStorageService.setRedirectTo({ type: 'prod', projectCode: 'a', tag: 'PROD' });
    TestBed.inject(BackButtonService).resetNavigationHistory();
    TestBed.inject(UpdateStoreService).setData('site', 'south');
    await load('a');
    expect(inMemory()).toMatchObject({ site: 'south', history: [{ page: 'list', pageData }] });
  });

  // The saved project 'a' differs from 'b', so nothing is restored, and the instruction to return
  // to the saved page is withdrawn as well.
  it('means nothing to another project', async () => {
    await openPage('a');
    holder.nextLoading = { launchLive: false, restoreFromCurrentState: true, redirecTo: null };
    ConfigLocalStorageService.setRedirectTo({ type: 'prod', projectCode: 'b', tag: 'PROD' });
    start();
    await load('b');
    expect(inMemory()).toMatchObject({ site: undefined, flows: {}, history: [] });
    const storage = TestBed.inject(ConfigLocalStorageService);
    expect(storage.restoreFromCurrentStatePossible()).toBe(false);
  });

  // Opening the default project replaces the saved state of 'a' only on the web with configDisplay
  // on; in the other two cases saving is skipped.
  it.each([
    { place: 'the designer', target: 'web', configDisplay: true, saved: 'start' },
    { place: 'a browser', target: 'web', configDisplay: false, saved: 'a' },
    { place: 'a phone', target: 'mobile_native', configDisplay: false, saved: 'a' },
  ] as const)('is that of $saved after the default project in $place', async (values) => {
    const { target, configDisplay, saved } = values;
    await openPage('a');
    // The switch comes after 'a' was opened, so the tested conditions apply to the default project
    // alone.
    Config.PLATFORM_TARGET = target;
    EnvironmentLoaderCommon.env.configDisplay = configDisplay;
    await openPage('start');
    expect(TestBed.inject(ConfigLocalStorageService).getSavedState().projectCode).toBe(saved);
  });

  // An object that contains itself cannot be serialized as JSON. Saving must neither throw nor
  // damage the state that was written before.
  it('that cannot be written disturbs nobody', async () => {
    await openPage('a');
    const getSavedPage = () => TestBed.inject(ConfigLocalStorageService).getSavedState().pageData;
    expect(getSavedPage()).toEqual(pageData);
    const cyclic: Record<string, unknown> = {};
    cyclic['self'] = cyclic;
    manager.saveCurrentAppStateInStore({ ...pageData, entryData: cyclic });
    expect(getSavedPage()).toEqual(pageData);
  });
});
