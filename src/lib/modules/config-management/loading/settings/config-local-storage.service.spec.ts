/*
 * Follows ConfigLocalStorageService through requests for the next load, the cache of
 * configurations, the code loading mode, the saved state and the designer's branches. Most tests
 * write through one service and read through another that restart creates, so what they find must
 * have come from storage and not from memory. Other tabs and damaged settings are played by
 * writing to the platform's settings directly.
 */
import { TestBed } from '@angular/core/testing';
import type { ConfigInfo, ConfigVersion } from '#lib/documents/config-document';
import { EnvironmentLoaderCommon } from '#lib/shared/environment/environment-loader.common';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { platform } from '#platform';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { ConfigLocalStorageService } from './config-local-storage.service';
import type { NextLoading } from './next-loading';

/**
 * Requests for the next load lie on the global object. A new service does not clear them, so they
 * are deleted before each test.
 */
const holder = globalThis as { nextLoading?: NextLoading };
const phone = useTestPlatform();
let service: ConfigLocalStorageService;

beforeEach(() => {
  delete holder.nextLoading;
  // saveReloadConfig is given no live code, so a live redirection has to take it from here.
  StaticOnlineConfig.liveCode = 'live1234';
  EnvironmentLoaderCommon.env = {
    ...EnvironmentLoaderCommon.env,
    defaultProjectCode: 'start',
    defaultProjectTag: 'PROD',
  };
  service = TestBed.inject(ConfigLocalStorageService);
});

/** What the application finds when it starts again. */
function restart(): ConfigLocalStorageService {
  // Drops the service with all it holds in memory, while the settings of the platform stay.
  TestBed.resetTestingModule();
  return TestBed.inject(ConfigLocalStorageService);
}

describe('what the next load fetches', () => {
  it('is the default project, or a plain error when there is none', () => {
    expect(service.getReloadMode()).toEqual({ type: 'prod', projectCode: 'start', tag: 'PROD' });
    // This changes the copy of the environment that beforeEach made, and the next test gets its
    // default project back.
    EnvironmentLoaderCommon.env.defaultProjectCode = '';
    expect(() => service.getReloadMode()).toThrow(
      'default config code should be defined in project.json',
    );
  });

  // Each row asks for project "a" with tag "T", but only the tag redirection carries the tag. The
  // last row names no commit, so that request leads back to the default project.
  it.each([
    ['nextLoadTagRedirection', null, { type: 'prod', projectCode: 'a', tag: 'T' }],
    ['nextLoadConfigRedirection', null, { type: 'config', projectCode: 'a' }],
    [
      'nextLoadCommitRedirection',
      'c1',
      { type: 'specificCommit', projectCode: 'a', commitId: 'c1' },
    ],
    ['nextLoadLiveRedirection', null, { type: 'live', projectCode: 'a', liveCode: 'live1234' }],
    ['nextLoadCommitRedirection', null, { type: 'prod', projectCode: 'start', tag: 'PROD' }],
  ] as const)('follows a request of kind %s (commit %s)', (kind, commitId, redirection) => {
    service.saveReloadConfig(kind, 'a', 'T', commitId, true);
    expect(service.getReloadMode()).toEqual(redirection);
    expect(holder.nextLoading?.restoreFromCurrentState).toBe(true);
    // Applying uses up the redirection, and the default project is next again. The wish to restore
    // the current state outlives it.
    service.applyNextLoad();
    expect(service.getReloadMode().projectCode).toBe('start');
    expect(holder.nextLoading?.restoreFromCurrentState).toBe(true);
  });

  it('is a permanent redirection before any other, also after a restart', () => {
    service.saveReloadConfig('nextLoadTagRedirection', 'once', 'T');
    // The first two places after the kind belong to a single load and must be empty here; the
    // permanent code and tag come last.
    service.saveReloadConfig('permanentRedirection', null, null, null, false, 'always', 'P');
    expect(service.getReloadMode()).toEqual({ type: 'prod', projectCode: 'always', tag: 'P' });
    // The single redirection is still there, only outranked by the permanent one.
    expect(ConfigLocalStorageService.getRedirectTo()).toMatchObject({ projectCode: 'once' });
    expect(restart().getReloadMode()).toMatchObject({ projectCode: 'always' });
  });

  // Each row breaks one rule about which arguments may stand together. An empty text counts as
  // missing, for the tag of a single load as for the code of a permanent one.
  it.each<[string, Parameters<ConfigLocalStorageService['saveReloadConfig']>]>([
    [
      'cannot have a permanentRedirection AND a redirection for next loading',
      ['permanentRedirection', 'a', 'T', null, false, 'p', 'P'],
    ],
    [
      'cannot have a permanentRedirection AND a current state restoring',
      ['permanentRedirection', null, null, null, true, 'p', 'P'],
    ],
    [
      'cannot have a current state restoring whithout a redirection code',
      ['nextLoadTagRedirection', null, 'T', null, true],
    ],
    ['Code and tag have to be defined', ['nextLoadTagRedirection', 'a', '']],
    ['Code and tag have to be defined', ['permanentRedirection', null, null, null, false, '', 'P']],
  ])('stays when a request fails: %s', (message, request) => {
    expect(() => service.saveReloadConfig(...request)).toThrow(message);
    // The arguments are checked before anything is noted, so a refused request leaves no half of
    // itself behind.
    expect(holder.nextLoading).toBeUndefined();
    expect(service.getReloadMode().projectCode).toBe('start');
  });
});

describe('the cache of configurations', () => {
  const infoOf = (projectCode: string): ConfigInfo => ({
    projectCode,
    tag: 'PROD',
    configCommitId: 'c1',
  });
  const versionOf = (projectCode: string, text = '') =>
    ({
      projectCode,
      configCommitId: 'c1',
      configRaw: { pages: [], translations: { en: { text } } },
    }) as unknown as ConfigVersion;
  // Stores a project as a load does, first the information and then the version it names.
  const store = (projectCode: string, text?: string) => {
    service.setConfigInfo(infoOf(projectCode));
    service.setConfig(projectCode, 'PROD', versionOf(projectCode, text));
  };

  it('survives a restart, and later changes of the loaded version do not reach it', () => {
    const version = versionOf('a', 'as downloaded');
    service.setConfigInfo(infoOf('a'));
    service.setConfig('a', 'PROD', version);
    // The cache must hold what was downloaded, even if the caller goes on editing the same object.
    version.configRaw.translations['en']['text'] = 'edited';
    service.setLiveMode('yes');

    service = restart();
    expect(service.getLsConfigInfo('a', 'PROD')).toEqual(infoOf('a'));
    const cached = service.getLsConfig('a', 'PROD');
    expect(cached).toEqual(versionOf('a', 'as downloaded'));
    // What getLsConfig returns belongs to the caller: emptying it must not show in the next
    // answer.
    Object.assign(cached as ConfigVersion, { configRaw: {} });
    expect(service.getLsConfig('a', 'PROD')).toEqual(versionOf('a', 'as downloaded'));
    expect(service.getLiveMode()).toBe(true);

    service.deleteConfig('a', 'PROD');
    expect(restart().getLsConfig('a', 'PROD')).toBeNull();
  });

  // Starting from commit "c1" under tag "PROD", each change alone is enough to make the cached
  // version outdated, a live id included.
  it.each([
    { change: {}, isCurrent: true },
    { change: { configCommitId: 'c2' }, isCurrent: false },
    { change: { configCommitId: '' }, isCurrent: false },
    { change: { lastLiveId: '7' }, isCurrent: false },
    { change: { tag: 'DEV' }, isCurrent: false },
  ])('is current for information with $change: $isCurrent', ({ change, isCurrent }) => {
    store('a');
    store('b');
    // Here the stored commit and the asked one are both empty. Two missing commits must not count
    // as a match.
    service.setConfig('b', 'PROD', { ...versionOf('b'), configCommitId: '' });
    expect(service.isConfigCurrent({ ...infoOf('a'), ...change })).toBe(isCurrent);
    expect(service.isConfigCurrent({ ...infoOf('b'), configCommitId: '' })).toBe(false);
  });

  it('gives up the configurations stored first when the storage is full', () => {
    // Random digits stay long even if they are compressed, so every stored project takes real
    // room.
    const random = () => Array.from({ length: 3000 }, () => Math.random()).join();
    store('first', random());
    store('second', random());
    const size = phone.settings.get('localStorageConfig')?.length ?? 0;
    const { set } = phone.settings;
    // Plays a full storage: the limit is a tenth above the size of two projects, so a third cannot
    // fit beside them.
    phone.settings.set = (key, value) => {
      if (value.length > size * 1.1) {
        throw new DOMException('full', 'QuotaExceededError');
      }
      set.call(phone.settings, key, value);
    };
    // The project that will lose its cached version is also the permanent redirection, to show
    // that only configurations are given up and not the other settings.
    service.saveReloadConfig('permanentRedirection', null, null, null, false, 'second', 'PROD');
    // Loaded again, and so no longer the oldest.
    store('first', random());
    // The order is now second, first, third. Giving up "second" alone makes enough room.
    store('third', random());

    service = restart();
    expect(service.getLsConfig('second', 'PROD')).toBeNull();
    expect(service.getLsConfig('first', 'PROD')).not.toBeNull();
    expect(service.getLsConfig('third', 'PROD')).not.toBeNull();
    expect(service.getReloadMode().projectCode).toBe('second');
  });

  it('does without a damaged version', () => {
    // This version lacks its configRaw, so its matching commit must not make it current.
    service.setConfig('a', 'PROD', { projectCode: 'a', configCommitId: 'c1' } as ConfigVersion);
    expect(service.isConfigCurrent(infoOf('a'))).toBe(false);
  });

  // The first text is cut off and cannot be parsed; the other two are valid JSON but no objects.
  // All must read as an empty cache that can be written again.
  it.each(['{"configs":', '5', '""'])('begins anew when its setting is damaged: %s', (text) => {
    phone.settings.set('localStorageConfig', text);
    expect(service.getLsConfig('a', 'PROD')).toBeNull();
    store('a');
    expect(restart().getLsConfig('a', 'PROD')).not.toBeNull();
  });
});

it('keeps answering the code loading mode under which the application started', () => {
  expect(service.getLoadingCodeMode()).toBe('localLazyLoad');
  // The new mode is saved at once but answered only after a restart, so the answer cannot change
  // while the application runs.
  service.setLoadingCodeMode('webLoading');
  expect(service.getLoadingCodeMode()).toBe('localLazyLoad');
  expect(restart().getLoadingCodeMode()).toBe('webLoading');
});

it('saves the flow data once, which all pages of the history share', () => {
  const flows = { visit: { place: 'a long text' } };
  // The page data holds the very object that is also saved as flows, as do two entries of the
  // history. The older entry has flows of its own.
  const pageData = { currentRoute: 'home', flowData: flows };
  const older = { page: 'old', pageData: { flowData: { visit: { place: 'another' } } } };
  const history = [{ page: 'home', pageData }, { page: 'list', pageData }, older];
  service.saveState({ ...service.getSavedState(), pageData, flows, history });
  // Splitting gives two pieces when the text occurs exactly once, although the state refers to it
  // in four places.
  expect(phone.settings.get('localStorageState')?.split('a long text')).toHaveLength(2);

  const restored = restart().getSavedState();
  expect(restored).toMatchObject({ pageData, flows, history });
  // After loading, the history shares one object with the flows again instead of holding an equal
  // copy.
  expect(restored.history?.[1].pageData.flowData).toBe(restored.flows);
});

it('saves a state when the page rests, at the latest when it is hidden', () => {
  const read = () => phone.settings.get('localStorageState') ?? '';
  const state = service.getSavedState();
  // This only plans the write, so the setting must not name the page yet.
  service.saveStateSoon({ ...state, pageData: { currentRoute: 'home' } });
  expect(read()).not.toContain('home');
  // The event forces the waiting state out, since a hidden page may never get another chance to
  // write.
  document.dispatchEvent(new Event('visibilitychange'));
  expect(read()).toContain('home');
});

it('offers to restore a state only when it names a page', () => {
  const state = { ...service.getSavedState(), projectCode: 'a' };
  expect(state).toEqual({
    projectCode: 'a',
    projectTag: null,
    pageData: null,
    nonPersistedStoreData: null,
    flows: null,
    history: null,
    databaseName: null,
  });
  // Restoring takes both the wish and a page. With the wish set, no page data and an empty route
  // are still refused, and "home" is accepted until the wish is withdrawn.
  service.nextLoadingRestoreFromCurrentState(true);
  expect(service.restoreFromCurrentStatePossible()).toBe(false);
  service.saveState({ ...state, pageData: { currentRoute: '' } });
  expect(service.restoreFromCurrentStatePossible()).toBe(false);
  service.saveState({ ...state, pageData: { currentRoute: 'home' } });
  expect(service.restoreFromCurrentStatePossible()).toBe(true);
  service.nextLoadingRestoreFromCurrentState(false);
  expect(service.restoreFromCurrentStatePossible()).toBe(false);
});

it("keeps the designer's branch of each project, and gives commits that lie here away", () => {
  const commit = { branchName: 'work', message: 'one', impactedConfig: {} };
  const notPushedCommits = { a: { projectCode: 'a', notPushedCommits: { work: [commit] } } };
  // The commits are laid into the setting by hand, and the branch saved afterwards must not push
  // them out.
  platform.settings.set('localStorageGit', JSON.stringify({ notPushedCommits }));
  service.saveCurrentGitBranch('a', 'work');

  service = restart();
  expect(service.getCurrentGitBranch('a')).toBe('work');
  // A project without a saved branch is on "master".
  expect(service.getCurrentGitBranch('b')).toBe('master');
  expect(service.getCommits('a', 'work')).toEqual([commit]);
  expect(service.getCommits('b', 'work')).toEqual([]);
  expect(service.getAllCommits()).toEqual([{ projectCode: 'a', branch: 'work', commit }]);
  // Removing the commits must leave the chosen branch alone, though both belong to the same
  // setting.
  service.removeAllCommits();
  expect(service.getAllCommits()).toEqual([]);
  expect(service.getCurrentGitBranch('a')).toBe('work');
});

it('goes on with its own page when another tab has opened one, where the next tab begins', () => {
  const opened = (currentRoute: string) => ({
    ...service.getSavedState(),
    projectCode: 'a',
    pageData: { currentRoute },
  });
  service.saveState(opened('home'));
  // Stands for another tab that saves its own page over this one's. The running service keeps
  // answering "home"; a new one reads "list".
  platform.settings.set('localStorageState', JSON.stringify(opened('list')));
  expect(service.getSavedState().pageData?.currentRoute).toBe('home');
  expect(restart().getSavedState().pageData?.currentRoute).toBe('list');
});

it('stays on its branch when another tab goes to a different one, where the next tab begins', () => {
  service.saveCurrentGitBranch('a', 'work');
  const currentGitBranch = { a: 'other' };
  platform.settings.set('localStorageGit', JSON.stringify({ currentGitBranch }));
  // The restart plays a reload of the same tab: its session storage is still there and comes
  // before the shared setting.
  expect(restart().getCurrentGitBranch('a')).toBe('work');
  // A new tab has an empty session storage. The same service now answers "other", so it does not
  // hold on to the branch in memory.
  sessionStorage.clear();
  expect(service.getCurrentGitBranch('a')).toBe('other');
});
