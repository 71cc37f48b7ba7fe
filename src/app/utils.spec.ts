/*
 * Checks how `Utils` reads and writes what the start of the application depends on: the
 * environment, the loading mode, the project to load and the code package. A case puts JSON text
 * into the settings of the platform with `store`, calls a static method of `Utils`, and compares
 * the answer, the error or what `read` finds afterwards. The settings, `environment` and the
 * global `nextLoading` outlive a case, so they are put back before each one.
 */
import { platform } from '#platform';
import { environment } from '../environments/environment';
import { Utils } from './utils';

const holder = globalThis as { nextLoading?: object };

function store(key: string, value: unknown): void {
  platform.settings.set(key, JSON.stringify(value));
}

/**
 * A key that is not there reads as null, because the text "null" is parsed in its place.
 */
function read(key: string): unknown {
  return JSON.parse(platform.settings.get(key) ?? 'null');
}

beforeEach(() => {
  platform.settings.keys().forEach((key) => platform.settings.remove(key));
  delete holder.nextLoading;
  // Changes the shared object in place. The builds differ in their tag and loading mode, so
  // without these values the expected results would depend on the build under test.
  Object.assign(environment, {
    defaultProjectCode: 'default',
    defaultProjectTag: 'PROD',
    defaultLoadingCodeMode: 'localLazyLoad',
  });
});

it('stores the environment beside what others keep there', () => {
  store('app_environment', { environment: { envName: 'old' }, other: 1 });
  Utils.setEnvironment();
  expect(read('app_environment')).toEqual({ environment, other: 1 });
});

it('starts although the loading settings are damaged', () => {
  // Written directly, since `store` could only produce complete JSON, and parsing this text
  // throws.
  platform.settings.set('localStorageConfig', '{"loading":');
  expect(Utils.getCodeLoadingMode()).toBe('localLazyLoad');
});

it.each([
  { what: 'the default project', redirecTo: null, project: { code: 'default', tag: 'PROD' } },
  {
    what: 'the project of the next load',
    redirecTo: { type: 'prod', projectCode: 'other', tag: 'DEV' },
    project: { code: 'other', tag: 'DEV' },
  },
  {
    what: 'the default tag where the next load names none',
    redirecTo: { type: 'live', projectCode: 'other', liveCode: 'x' },
    project: { code: 'other', tag: 'PROD' },
  },
])('looks up $what', ({ redirecTo, project }) => {
  // A permanent redirection is stored in all three cases, yet no expected project is `p` with tag
  // `t`: it must not decide the lookup here.
  store('localStorageConfig', { loading: { permanentRedirection: { code: 'p', tag: 't' } } });
  holder.nextLoading = { redirecTo };
  Utils.setEnvironment();
  expect(Utils.getProjectToLoad()).toEqual(project);
});

it.each([
  { settings: undefined, mode: 'localLazyLoad' },
  { settings: { loading: { distanceCodeMode: '' } }, mode: 'localLazyLoad' },
  { settings: { loading: { distanceCodeMode: 'webLoading' } }, mode: 'webLoading' },
])('is in mode $mode with the settings $settings', ({ settings, mode }) => {
  // Undefined stands for a phone without the key. It can't go through `store`, as
  // `JSON.stringify(undefined)` gives no text.
  if (settings) {
    store('localStorageConfig', settings);
  }
  expect(Utils.getCodeLoadingMode()).toBe(mode);
});

it('records the code package to run and leaves the other settings alone', () => {
  Utils.setJSCodeUrl('a');
  expect(read('localStorageConfig')).toEqual({ loading: { JSCodeUrl: 'a' } });

  store('localStorageConfig', { configs: {}, loading: { JSCodeUrl: 'a', liveMode: true } });
  Utils.setJSCodeUrl('b');
  expect(read('localStorageConfig')).toEqual({
    configs: {},
    loading: { JSCodeUrl: 'b', liveMode: true },
  });
  expect(Utils.getJSCodeUrl('webLoading')).toBe('b');
});

it.each([
  { settings: undefined, missing: 'localStorageConfig' },
  { settings: {}, missing: 'localStorageConfig.loading' },
  { settings: { loading: { JSCodeUrl: null } }, missing: 'localStorageConfig.loading.JSCodeUrl' },
])('says that $missing is missing', ({ settings, missing }) => {
  if (settings) {
    store('localStorageConfig', settings);
  }
  const failure = `${missing} should be defined in local storage`;
  expect(() => Utils.getJSCodeUrl('webLoading')).toThrow(failure);
});

it('remembers the code version of projects whose configuration it loaded', () => {
  const failure = 'no jscode version stored for projectCode code, tag PROD';
  // A function, so that each `expect` asks again after the settings have changed.
  const find = () => Utils.getNeededJsCodeVersionForProjectCode('code', 'PROD');
  expect(find).toThrow(failure);
  store('localStorageConfig', { loading: {} });
  expect(find).toThrow(`${failure} - configs available : []`);
  const projectCodeVersion = { versionCodeId: '7' };
  // The key joins code and tag with a hyphen: `code` and `PROD` are found under `code-PROD`.
  store('localStorageConfig', { configsInfos: { 'code-PROD': { projectCodeVersion } } });
  expect(find()).toEqual(projectCodeVersion);
});
