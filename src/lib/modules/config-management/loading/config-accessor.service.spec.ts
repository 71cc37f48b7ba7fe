/*
 * Drives ConfigAccessorService against a fake server and the test platform's settings, first for
 * configuration information, then for the version it names. A test usually fills the cache,
 * subscribes through watch, answers or fails the open request, and reads what the stream gave. The
 * order matters: a request exists only after the subscription, and the stream reacts within the
 * answer itself, except where edits come through a promise. Static state such as the platform, the
 * environment and the current commit outlives a test, so it is set anew or put back.
 */
import { provideHttpClient } from '@angular/common/http';
import { HttpTestingController, provideHttpClientTesting } from '@angular/common/http/testing';
import { TestBed } from '@angular/core/testing';
import { BehaviorSubject, switchMap } from 'rxjs';
import type { Observable } from 'rxjs';
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import type { ConfigInfo, ConfigVersion, ImpactedConfig } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { LoadingStep } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { Config } from '#lib/shared/config';
import { ConfigLoadingError } from '#lib/shared/log/config-loading-error';
import { platform } from '#platform';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { ConfigAccessorService } from './config-accessor.service';
import type { InfoRequest } from './config-accessor.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';

const server = 'http://server/config';
const prod = { mode: 'prod', projectCode: 'a', tag: 'PROD' } as const;
const info: ConfigInfo = { projectCode: 'a', tag: 'PROD', name: 'A', configCommitId: 'c2' };

useTestPlatform();
let accessor: ConfigAccessorService;
let localStorage: ConfigLocalStorageService;
let http: HttpTestingController;

beforeEach(() => {
  Config.PLATFORM_TARGET = 'web';
  StaticOnlineConfig.liveCode = 'live1234';
  // A fresh subject, so that a step seen by a test comes from its own load.
  StaticConfig.loadingStep = new BehaviorSubject<LoadingStep>('checkIfNew');
  // A copy with configDisplay off: the test that plays the designer turns it on, and the next test
  // must refuse broken versions again.
  EnvironmentLoaderCommon.env = {
    ...EnvironmentLoaderCommon.env,
    configUrl: 'http://server',
    defaultProjectTag: 'PROD',
    configDisplay: false,
  };
  TestBed.configureTestingModule({ providers: [provideHttpClient(), provideHttpClientTesting()] });
  accessor = TestBed.inject(ConfigAccessorService);
  localStorage = TestBed.inject(ConfigLocalStorageService);
  http = TestBed.inject(HttpTestingController);
});
afterEach(() => {
  // Fails a test that leaves a request open, which is how an unexpected download shows up.
  // Cancelled ones are let through, as the tests with a silent server leave requests without an
  // answer.
  http.verify({ ignoreCancelled: true });
  Config.PLATFORM_TARGET = 'web';
});

/**
 * expectOne compares the whole address with its query and wants exactly one open match, so each
 * answer also checks the path and that nothing was asked for twice.
 */
const answer = (path: string, body: object) => http.expectOne(server + path).flush(body);
/**
 * A bare ProgressEvent gives an HttpErrorResponse of status 0, which failLoading counts as a
 * missing connection because it is below 300.
 */
const fail = (path: string) => http.expectOne(server + path).error(new ProgressEvent('error'));
const versionOf = (configCommitId: string, ...routes: string[]) =>
  ({
    projectCode: 'a',
    configCommitId,
    configRaw: { globalConfig: settings, pages: routes.map((route) => pageOf(route)) },
  }) as unknown as ConfigVersion;
/**
 * The empty object still counts as settings in canStart. Without a launchPage, lacksFirstPage
 * accepts whatever routes a version has.
 */
const settings = { class: 'ApiHeader', object: {} };
/**
 * The title tells a changed page from the one it replaces under the same route.
 */
const pageOf = (route: string, title = '') => ({ class: 'PageBasic', object: { route, title } });
const routesOf = (version?: ConfigVersion) =>
  version?.configRaw.pages.map((page) => page.object.route);

/** What the stream has given so far. */
function watch<Value>(stream: Observable<Value>): { value?: Value; error?: unknown } {
  // Neither key exists before the stream emits or fails, so a test can tell silence from an error,
  // and an error alone from one that followed a value.
  const seen: { value?: Value; error?: unknown } = {};
  stream.subscribe({
    next: (value) => (seen.value = value),
    error: (error) => (seen.error = error),
  });
  return seen;
}

describe('configuration information', () => {
  // The slash in a project code is escaped, as %2F, while the one in a branch name stays a path
  // separator; é and # are escaped in both kinds of place where they occur. The second request
  // names no tag and so gets the default, PROD.
  const requests: { request: InfoRequest; path: string }[] = [
    { request: prod, path: '/a/get-config-info-prod/PROD?appVersion=1' },
    {
      request: { mode: 'prod', projectCode: 'a/../b?c' },
      path: '/a%2F..%2Fb%3Fc/get-config-info-prod/PROD?appVersion=1',
    },
    {
      request: { mode: 'config', projectCode: 'a', branchName: 'x/é#1' },
      path: '/a/get-config-info-config/x/%C3%A9%231',
    },
    {
      request: { mode: 'live', projectCode: 'a', liveCode: 'l1' },
      path: '/a/get-config-info-live/l1',
    },
  ];

  it.each(requests)('comes from $path', ({ request, path }) => {
    const seen = watch(accessor.getConfigInfo(request, false));
    answer(path, info);
    expect(seen.value).toEqual(info);
    // With save false, the information reaches the caller but not the cache.
    expect(localStorage.getLsConfigInfo('a', 'PROD')).toBeNull();
  });

  // getAsked gives a tag for the mode 'prod' alone, so the stored information is out of reach for
  // a branch or a live slot, even of the same project.
  it.each(requests)('is known without the server for a tag alone: $path', ({ request, path }) => {
    localStorage.setConfigInfo({ ...info, projectCode: request.projectCode });
    // Has to come before the subscription, so that the timers for the wait and for the retries are
    // fake ones.
    vi.useFakeTimers();
    const seen = watch(accessor.getConfigInfo(request, true));
    fail(path);
    if (request.mode === 'live') {
      // Nothing could stand in for its answer, so the server gets two more chances.
      for (let chance = 0; chance < 2; chance++) {
        expect(seen.error).toBeUndefined();
        vi.advanceTimersByTime(1000);
        fail(path);
      }
    }
    vi.useRealTimers();
    if (request.mode === 'prod') {
      expect(seen.value).toMatchObject({ configCommitId: 'c2' });
    } else {
      expect(seen.error).toBeInstanceOf(ConfigLoadingError);
    }
  });

  // The server may answer PROD with the tag NEW. The information is stored under both: under PROD
  // the next start finds it without a server, and under NEW it is found by its own tag.
  it('is known for the tag that was asked for, and for the one that the server gave', () => {
    watch(accessor.getConfigInfo(prod, true));
    answer('/a/get-config-info-prod/PROD?appVersion=1', { ...info, tag: 'NEW' });
    const seen = watch(accessor.getConfigInfo(prod, true));
    fail('/a/get-config-info-prod/PROD?appVersion=1');
    expect(seen.value).toMatchObject({ tag: 'NEW', configCommitId: 'c2' });
    expect(localStorage.getLsConfigInfo('a', 'NEW')).toEqual(seen.value);
  });

  it.each([
    { production: false, seenBy: 'who edits its files' },
    { production: true, seenBy: 'nobody in the field' },
  ])('of a project with a fault shows the fault to $seenBy', ({ production }) => {
    // Without stored information both cases would fail. With it, getFault decides: it gives null
    // in production, so the cached information serves, and otherwise the error code makes the load
    // fail with the server's message.
    localStorage.setConfigInfo(info);
    EnvironmentLoaderCommon.env.production = production;
    const seen = watch(accessor.getConfigInfo(prod, true));
    const message = "a/pages/home.json, line 3: Expected ','";
    http
      .expectOne(`${server}/a/get-config-info-prod/PROD?appVersion=1`)
      .flush(
        { errorCode: 'UnreadableProjectException', message },
        { status: 422, statusText: 'Unprocessable' },
      );
    if (production) {
      expect(seen.value).toMatchObject({ configCommitId: 'c2' });
    } else {
      expect((seen.error as ConfigLoadingError).getMessage()).toBe(message);
    }
  });

  // Nothing is cached here, so both cases fail. Outside production the server's message becomes
  // the error; in production getFault hides it, and status 404 leads to the general error for a
  // server that did answer.
  it.each([
    { production: false, told: 'Project a has no tag PROD yet' },
    { production: true, told: 'error.config.lastconfig.unknow' },
  ])('says what the server lacks, unless it is in production: $told', ({ production, told }) => {
    EnvironmentLoaderCommon.env.production = production;
    const seen = watch(accessor.getConfigInfo(prod, true));
    http
      .expectOne(`${server}/a/get-config-info-prod/PROD?appVersion=1`)
      .flush(
        { errorCode: 'NotFoundException', message: 'Project a has no tag PROD yet' },
        { status: 404, statusText: 'Not Found' },
      );
    expect((seen.error as ConfigLoadingError).getMessage()).toBe(told);
  });

  // The refusal is read without regard to production, and the second request leaves while the
  // first is being answered. The fallback is also remembered, so that later requests do not ask
  // for the missing branch again.
  it("falls back to the main branch when the designer's is gone", () => {
    localStorage.saveCurrentGitBranch('a', 'gone');
    const seen = watch(
      accessor.getConfigInfo({ mode: 'config', projectCode: 'a', branchName: 'gone' }, false),
    );
    http
      .expectOne(`${server}/a/get-config-info-config/gone`)
      .flush({ errorCode: 'BranchDoesNotExistException' }, { status: 400, statusText: 'Bad' });
    answer('/a/get-config-info-config/master', info);
    expect(seen.value).toEqual(info);
    expect(localStorage.getCurrentGitBranch('a')).toBe('master');
    expect(StaticOnlineConfig.currentGitBranch).toBe('master');
  });

  // The branch comes from the settings, not from the request. The server names c2 for 'work', and
  // the wanted c0 then takes its place.
  it('of one commit is that of the branch with this commit', () => {
    localStorage.saveCurrentGitBranch('a', 'work');
    const request = { mode: 'commit-reload', projectCode: 'a', commitId: 'c0' } as const;
    const seen = watch(accessor.getConfigInfo(request, false));
    answer('/a/get-config-info-config/work', info);
    expect(seen.value).toEqual({ ...info, configCommitId: 'c0' });
  });
});

// Neither request is answered. With a stored c1, both streams have given cached values by 15
// seconds and stay free of errors after 75. With nothing stored, they are still waiting at 15
// seconds and have failed by 75.
it.each([{ isKnown: true }, { isKnown: false }])(
  'gives up a silent server soon when it can do without: $isKnown',
  ({ isKnown }) => {
    vi.useFakeTimers();
    if (isKnown) {
      localStorage.setConfigInfo(info);
      localStorage.setConfig('a', 'PROD', versionOf('c1', 'old'));
    }
    const seenInfo = watch(accessor.getConfigInfo(prod, false));
    const seenVersion = watch(accessor.getConfig(info, false));
    vi.advanceTimersByTime(15_000);
    expect([seenInfo.value, routesOf(seenVersion.value)]).toEqual(
      isKnown ? [info, ['old']] : [undefined, undefined],
    );
    expect([seenInfo.error, seenVersion.error]).toEqual([undefined, undefined]);
    vi.advanceTimersByTime(60_000);
    vi.useRealTimers();
    expect(!seenInfo.error).toBe(isKnown);
    expect(!seenVersion.error).toBe(isKnown);
  },
);

// Both cases begin with c1 in the cache and show 'old' after 3 seconds. In the first, the late
// information makes keepForNextStart ask for c2; in the second, the request for c2 is open already
// and its answer goes to keepLate.
it.each([
  { late: 'information', answersInfo: false },
  { late: 'version', answersInfo: true },
])('starts with the $late that came too late the next time', ({ answersInfo }) => {
  vi.useFakeTimers();
  localStorage.setConfigInfo({ ...info, configCommitId: 'c1' });
  localStorage.setConfig('a', 'PROD', versionOf('c1', 'old'));
  const start = () =>
    watch(
      accessor
        .getConfigInfo(prod, true)
        .pipe(switchMap((current) => accessor.getConfig(current, true))),
    );
  const answerInfo = () => answer('/a/get-config-info-prod/PROD?appVersion=1', info);
  const answerVersion = () => answer('/a/get-config-by-commit/c2', versionOf('c2', 'new'));

  const first = start();
  if (answersInfo) {
    answerInfo();
  }
  vi.advanceTimersByTime(3000);
  expect(routesOf(first.value)).toEqual(['old']);
  if (!answersInfo) {
    answerInfo();
  }
  answerVersion();
  // What comes late goes to the cache alone; the running page must not change under its user.
  expect(routesOf(first.value)).toEqual(['old']);

  vi.advanceTimersByTime(60_000);
  const next = start();
  // The server is out of reach now, so 'new' proves that both the information and the version for
  // c2 were stored.
  fail('/a/get-config-info-prod/PROD?appVersion=1');
  expect(routesOf(next.value)).toEqual(['new']);
  vi.useRealTimers();
});

describe('a configuration version', () => {
  // Saves, so a version that can start is in the cache afterwards. Tests that load twice depend on
  // this.
  const load = (wanted = info) => {
    localStorage.setConfigInfo(wanted);
    return watch(accessor.getConfig(wanted, true));
  };

  it('is downloaded once for each commit', () => {
    const first = load();
    answer('/a/get-config-by-commit/c2', versionOf('c2', 'home'));
    expect(StaticConfig.loadingStep.value).toBe('dlNew');
    const second = load();
    expect(StaticConfig.loadingStep.value).toBe('noNew');
    expect(second.value).toEqual(first.value);
    // Edits are put into the emitted version in place. Were it the same object each time, those of
    // one load would show up in the next.
    expect(second.value).not.toBe(first.value);
  });

  it('of an older commit serves while the server is out of reach', () => {
    localStorage.setConfig('a', 'PROD', versionOf('c1', 'old'));
    const seen = load();
    fail('/a/get-config-by-commit/c2');
    expect(routesOf(seen.value)).toEqual(['old']);
    expect(localStorage.getLsConfig('a', 'PROD')?.configCommitId).toBe('c1');
  });

  // Both settings pass canStart and fail later: the first in StaticDecoder, the second because no
  // page has the route 'gone'. That second check applies only while an older version is there to
  // fall back on.
  const migrations = { 1: { id: '1', tableName: 'visit', fields: [] } };
  const unreadable = { class: 'DatabaseManager', object: { migrations } };
  const misled = { class: 'ApiHeader', object: { launchPage: 'gone' } };
  const user = { who: 'a user goes on with the version before', routes: ['old'] };
  const designer = { who: 'a designer sees the fault', routes: ['new'] };

  it.each([
    { ...user, globalConfig: unreadable },
    { ...user, globalConfig: misled },
    { ...designer, globalConfig: unreadable },
  ])('whose settings are broken: $who', async ({ who, globalConfig, routes }) => {
    // With configDisplay on, refuseBroken returns as soon as it finds settings, so the designer
    // gets the broken version instead of the stored one.
    EnvironmentLoaderCommon.env.configDisplay = who === designer.who;
    localStorage.setConfig('a', 'PROD', versionOf('c1', 'old'));
    const seen = load();
    const broken = versionOf('c2', 'new');
    Object.assign(broken.configRaw, { globalConfig });
    answer('/a/get-config-by-commit/c2', broken);
    // The designer's edits come from a database.
    await vi.waitFor(() => expect(routesOf(seen.value)).toEqual(routes));
  });

  // A refused version must not be stored, or isConfigCurrent would take it for the current one and
  // it would not be asked for again. The case 'both' keeps a css entry because a wholly empty
  // configRaw is replaced by a new configuration instead of being refused.
  it.each([
    { lacks: 'settings', configRaw: { pages: [pageOf('new')] } },
    { lacks: 'pages', configRaw: { globalConfig: settings } },
    { lacks: 'both', configRaw: { css: {} } },
    {
      lacks: 'readable settings',
      configRaw: { globalConfig: unreadable, pages: [pageOf('new')] },
    },
  ])('that lacks $lacks takes the place of no other, and is asked for again', (broken) => {
    const first = load();
    const version = { ...versionOf('c2'), ...broken } as unknown as ConfigVersion;
    answer('/a/get-config-by-commit/c2', version);
    expect((first.error as ConfigLoadingError).getMessage()).toBe('configuration_damaged');
    expect(localStorage.getLsConfig('a', 'PROD')).toBeNull();
    // With an older version stored, the same broken answer no longer fails the load: c1 is shown
    // and stays in the cache.
    localStorage.setConfig('a', 'PROD', versionOf('c1', 'old'));
    const seen = load();
    answer('/a/get-config-by-commit/c2', version);
    expect(routesOf(seen.value)).toEqual(['old']);
    expect(localStorage.getLsConfig('a', 'PROD')?.configCommitId).toBe('c1');
  });

  // For the edited tag the cache may hold another branch, so its version does not cut the wait
  // short: 10 seconds bring nothing. It also serves after a failure only if the commits match, and
  // the stored c2 is not the wanted c3.
  it('of a branch is that of no other one, however long the server takes', () => {
    vi.useFakeTimers();
    const branch = { ...info, tag: '_CONFIG' };
    localStorage.setConfig('a', '_CONFIG', versionOf('c1', 'other'));
    const slow = load(branch);
    vi.advanceTimersByTime(10_000);
    expect(slow.value).toBeUndefined();
    answer('/a/get-config-by-commit/c2', versionOf('c2', 'own'));
    expect(routesOf(slow.value)).toEqual(['own']);
    vi.useRealTimers();

    const failed = load({ ...branch, configCommitId: 'c3' });
    fail('/a/get-config-by-commit/c3');
    expect(failed).toEqual({ error: expect.any(ConfigLoadingError) });
  });

  // The answer arrived but has no configRaw, so it is reported as damaged. A missing connection
  // would send the user looking in the wrong place.
  it('that is none is no lack of a connection', () => {
    const seen = load();
    http.expectOne(() => true).flush({ message: 'Welcome to the hotel' });
    expect((seen.error as ConfigLoadingError).getMessage()).toBe('configuration_damaged');
  });

  // All three end as a missing connection: status 0, an empty body, and an error of status 200,
  // which is below the 300 from which failLoading holds that the server has answered.
  it.each([
    ['no answer', () => fail('/a/get-config-by-commit/c2')],
    ['an answer cut short', () => http.expectOne(() => true).flush(null)],
    [
      'a part that counts as whole',
      () => http.expectOne(() => true).error(new ProgressEvent('error'), { status: 200 }),
    ],
  ])('that is nowhere ends the load with a plain reason: %s', (_what, respond) => {
    const seen = load();
    respond();
    expect(seen.error).toMatchObject({ type: 'FIRST_LOAD_KO_NO_INTERNET_CONNECTION' });
    expect((seen.error as Error).message).toMatch(/^Error in getting last config \w/);
  });

  it('without any content becomes one with a single page', () => {
    // The settings made for an empty project are decoded in refuseBroken before they are emitted,
    // so the helper class is declared first.
    StaticDecoder.configHelperDeclarations = [
      { name: 'ActionList', className: 'ActionList', definition: ActionList },
    ];
    const seen = load();
    answer('/a/get-config-by-commit/c2', { ...versionOf('c2'), configRaw: {} });
    expect(routesOf(seen.value)).toEqual(['tmp']);
    expect(seen.value?.configRaw.globalConfig.object.launchPage).toBe('tmp');
  });

  // The request uses the slot's code, not lastLiveId, which merely selects this way. The answer
  // holds no tag, name or commit: requestVersion adds them, and the empty commit keeps the next
  // load from taking the cache. The commit with 'mine' is stored to show that withEdits leaves it
  // out.
  it('of the live slot comes whole, each time, and without the commits of the designer', () => {
    addCommits({ pages: [pageOf('mine')] });
    const live = { ...info, configCommitId: '', lastLiveId: '7' };
    for (const route of ['one', 'two']) {
      const seen = load(live);
      answer('/a/get-config-live/live1234/full', {
        projectCode: 'a',
        configRaw: versionOf('', route).configRaw,
      });
      expect(seen.value).toEqual({ ...versionOf('', route), tag: '', name: 'A' });
    }
  });

  // The first commit replaces 'home' in its place, the second appends 'new', and 'list' stays as
  // it was. The cached load gives the same pages because commits are applied anew to the version
  // stored as downloaded; that is also why dropping them brings back 'home' and 'list'.
  it('holds the commits that the designer has not pushed yet, until they are dropped', () => {
    addCommits(
      { pages: [pageOf('home', 'changed')], translations: {} },
      { pages: [pageOf('new')] },
    );
    const downloaded = load();
    answer('/a/get-config-by-commit/c2', versionOf('c2', 'home', 'list'));
    for (const seen of [downloaded, load()]) {
      expect(seen.value?.configRaw.pages).toEqual([
        pageOf('home', 'changed'),
        pageOf('list'),
        pageOf('new'),
      ]);
    }
    localStorage.removeAllCommits();
    expect(routesOf(load().value)).toEqual(['home', 'list']);
  });

  // makeEdits takes the place of the stored commits. A current commit makes withEdits skip it, so
  // 'c2' shows 'home' alone.
  it('holds the edits of the designer, but for a commit that is shown as it was', async () => {
    accessor.makeEdits = (version) => {
      accessor.applyCommit(version, { pages: [pageOf('new')] });
      return Promise.resolve(version);
    };
    for (const [commitId, routes] of [
      [null, ['home', 'new']],
      ['c2', ['home']],
    ] as const) {
      StaticOnlineConfig.currentGitCommit = commitId;
      // Otherwise the second round would find c2 in the cache and send no request to answer.
      localStorage.deleteConfig('a', 'PROD');
      const seen = load();
      answer('/a/get-config-by-commit/c2', versionOf('c2', 'home'));
      await vi.waitFor(() => expect(routesOf(seen.value)).toEqual(routes));
    }
    // Static, and not reset before each test: left at 'c2', it would switch off edits in later
    // ones.
    StaticOnlineConfig.currentGitCommit = null;
  });

  // The commit is there, but applyNotPushedCommits returns the version untouched when the platform
  // is not the web.
  it('is the same for everybody on a phone', () => {
    Config.PLATFORM_TARGET = 'mobile_native';
    addCommits({ pages: [pageOf('mine')] });
    const seen = load();
    answer('/a/get-config-by-commit/c2', versionOf('c2', 'home'));
    expect(routesOf(seen.value)).toEqual(['home']);
  });

  // Writes the stored form directly, one entry per change in the order they are to be applied.
  // They are filed under 'master', the branch that these tests work on without choosing one.
  function addCommits(...changes: ImpactedConfig[]): void {
    const master = changes.map((impactedConfig) => ({ branchName: 'master', impactedConfig }));
    const notPushedCommits = { a: { projectCode: 'a', notPushedCommits: { master } } };
    platform.settings.set('localStorageGit', JSON.stringify({ notPushedCommits }));
  }
});
