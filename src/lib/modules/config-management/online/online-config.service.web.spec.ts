import { TestBed } from '@angular/core/testing';
import { EMPTY, of } from 'rxjs';
import type { Subscription } from 'rxjs';
import type { ImpactedConfig } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/state/static-online-config';
import {
  registerTestKinds,
  storedPage,
  useConfiguration,
} from '#lib/config-management/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { GitConsistencyService } from './git-consistency.service';
import type { PushSignal } from './git-consistency.service';
import { OnlineConfigManagerService } from './online-config-manager.service';
import { OnlineConfigService } from './online-config.service';
import { SavedVersionReloadService } from './saved-version-reload.service';
import { SERVER, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';

useTestPlatform();

const config = `${SERVER}/config/1234`;
const information = `${config}/get-config-info-config/dev`;
const branch = `${config}/save-config/dev`;

let designer: Witness;
let online: OnlineConfigService;
let manager: OnlineConfigManagerService;
let signals: string[];
let following: Subscription;

beforeEach(() => {
  registerTestKinds();
  useConfiguration([storedPage('home'), storedPage('list')]);
  designer = startDesigner();
  online = TestBed.inject(OnlineConfigService);
  manager = TestBed.inject(OnlineConfigManagerService);
  signals = [];
  following = GitConsistencyService.saveConfig.subscribe((signal) => signals.push(signal));
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
});
afterEach(async () => {
  following.unsubscribe();
  await designer.pending.changeCommits('1234', 'dev', () => []);
  vi.restoreAllMocks();
});

const edit = (route: string, style: string) =>
  manager.updatePage(route, storedPage(route, { style }));
const commits = () => designer.pending.getCommits('1234', 'dev');
const messages = async () => (await commits()).map(({ message }) => message);

async function answer(url: string, body: object, options?: { status: number; statusText: string }) {
  const request = await vi.waitFor(() => designer.http.expectOne(url));
  request.flush(body, options);
  return request.request.body as { commits: { message: string; impactedConfig: ImpactedConfig }[] };
}

/** Says which commit is the newest of the branch. */
const answerHead = (configCommitId: string) =>
  answer(information, { projectCode: '1234', configCommitId });
const answerVersion = (commitId: string, style?: string) =>
  answer(`${config}/get-config-by-commit/${commitId}`, {
    configRaw: { pages: [storedPage('home', { style }), storedPage('list')] },
  });

describe('a push', () => {
  beforeEach(() => {
    edit('home', 'red');
    edit('list', 'blue');
    edit('home', 'green');
  });

  it('sends commits in the order in which they were made, and leaves the others', async () => {
    const [first, second, third] = await commits();
    const push = online.saveConfigToWeb(false, 'a good reason', [second, first], false);
    await answerHead('1');
    const sent = await answer(branch, { body: { commitId: '2' } });
    await push;
    expect(sent).toMatchObject({
      groupNote: 'a good reason',
      commits: [first, second].map(({ id }) => ({ id })),
    });
    expect(await messages()).toEqual([third.message]);
    expect(signals).toEqual(['start', 'done']);

    // What this designer pushed himself is no conflict.
    edit('list', 'grey');
    const next = online.saveConfigToWeb(false, 'once more', await commits(), true);
    await answerHead('2');
    expect((await answer(branch, { body: { commitId: '3' } })).commits).toHaveLength(1);
    await next;
    expect([await messages(), designer.questions]).toEqual([[], []]);
  });

  it.each([
    { how: 'is taken', status: 200, left: 0 },
    { how: 'fails', status: 500, left: 3 },
  ])('ends on its own branch when another is opened meanwhile, and $how', async (given) => {
    const { status, left } = given;
    const push = online.saveConfigToWeb(true, 'a good reason', await commits(), true);
    StaticOnlineConfig.currentGitBranch = 'other';
    await answerHead('1');
    StaticConfig.config.code = 'another project';
    await answer(branch, {}, { status, statusText: '' });
    await push;
    expect(await messages()).toHaveLength(left);
    // What is open by now stays as it is.
    expect(designer.questions).toEqual([]);
    expect(designer.reloads).not.toContain('WebSaveConfig');
    expect(designer.notices.at(-1)).toContain(status === 200 ? 'successfully saved' : 'dev');
  });

  it.each([{ agrees: true }, { agrees: false }])(
    'asks before it replaces what a colleague changed (agrees: $agrees)',
    async ({ agrees }) => {
      designer.agrees = agrees;
      const push = online.saveConfigToWeb(false, 'a good reason', await commits(), true);
      await answerHead('2');
      await answerVersion('1');
      await answerVersion('2', 'of a colleague');
      if (agrees) {
        await answer(branch, {});
      }
      await push;
      expect(designer.questions).toHaveLength(1);
      expect(designer.questions[0].message).toContain(': la page home. ');
      expect(await messages()).toHaveLength(agrees ? 0 : 3);
      expect(online.webSaveInProgress).toBe(false);
    },
  );

  it.each([
    { what: 'refused', status: 500, reloads: ['WebSaveConfig'] },
    { what: 'refused while something typed is kept', status: 500, isTyping: true, reloads: [] },
    { what: 'lost on the way', status: 0, reloads: [] },
  ])('that is $what keeps all commits', async ({ status, isTyping, reloads }) => {
    TestBed.inject(SavedVersionReloadService).mayReload = () => (isTyping ? EMPTY : of(true));
    const push = online.saveConfigToWeb(false, 'a good reason', await commits(), true);
    await answerHead('1');
    await answer(branch, {}, { status: 500, statusText: 'broken' });
    await push;
    expect(designer.questions[0].title).toBe('Echec de la sauvegarde');
    const request = await vi.waitFor(() => designer.http.expectOne(information));
    // The server may keep silent for a while.
    expect(designer.notices).toEqual([expect.stringContaining('continuer à travailler')]);
    if (status) {
      request.flush({}, { status, statusText: 'broken' });
    } else {
      request.error(new ProgressEvent('error'));
    }
    expect(designer.reloads.filter((scenario) => scenario !== 'page')).toEqual(reloads);
    expect(signals).toEqual(['start', 'error']);
    expect(await messages()).toHaveLength(3);
  });
});

describe('the check after a push', () => {
  beforeEach(() =>
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date'],
    }),
  );
  afterEach(() => vi.useRealTimers());

  it.each<{
    name: string;
    signalsAt: Record<number, PushSignal>;
    commit?: string;
    at: number | null;
  }>([
    {
      name: 'once, two minutes after the last one',
      signalsAt: { 0: 'done', 60: 'start', 70: 'done' },
      at: 190,
    },
    { name: 'not after one that failed', signalsAt: { 0: 'done', 30: 'error' }, at: null },
    { name: 'not while a commit is looked at', signalsAt: { 0: 'done' }, commit: 'c', at: null },
  ])('runs $name', ({ signalsAt, commit = null, at }) => {
    StaticOnlineConfig.currentGitCommit = commit;
    const check = vi.spyOn(TestBed.inject(GitConsistencyService), 'checkConsistency');
    const checkedAt: number[] = [];
    for (let second = 0; second <= 300; second++) {
      const signal = signalsAt[second];
      if (signal) {
        GitConsistencyService.saveConfig.next(signal);
      }
      if (check.mock.calls.length > checkedAt.length) {
        checkedAt.push(second);
      }
      vi.advanceTimersByTime(1000);
    }
    expect(checkedAt).toEqual(at === null ? [] : [at]);
  });
});

it.each([
  { name: 'the same', style: undefined, isConsistent: true },
  { name: 'something else', style: 'red', isConsistent: false },
])('knows whether the server holds $name', async ({ style, isConsistent }) => {
  const consistency = TestBed.inject(GitConsistencyService);
  manager.addPage('new', 'PageBasic');
  // What is being typed is no difference.
  StaticConfig.translations['fr'] = { hello: 'Sal' };
  const seen: boolean[] = [];
  consistency.checkConsistency().subscribe((result) => seen.push(result));
  await answerHead('1');
  const { globalConfig, tests, css, assets } = StaticConfig.getWholeConfig();
  // Of several new pages the last one may have been pushed first.
  const pages = [storedPage('list'), storedPage('home', { style })];
  await answer(`${config}/get-config-by-commit/1`, {
    projectCode: '1234',
    configRaw: { pages, css, assets, tests, globalConfig, translations: {} },
  });
  await vi.waitFor(() => expect(seen).toEqual([isConsistent]));
});
