/*
 * Pushes edits through the real services against a BranchServer that stands in for Angular's
 * HttpBackend, and checks what becomes of them. Before a test, a branch with pages home and list
 * is built and opened as a browser page would be. Tests then edit through the manager, let
 * somebody else commit straight to the server, and push. The outcome is read in three places that
 * must agree: the newest version on the server, the static configuration on the screen, and the
 * commits that still wait. The later groups cover the delayed check for pushed edits that have
 * vanished from the branch.
 */
import { TestBed } from '@angular/core/testing';
import { HttpBackend } from '@angular/common/http';
import { EMPTY, firstValueFrom, of } from 'rxjs';
import type { Subscription } from 'rxjs';
import { ActionList } from '#lib/actions/helpers/action-list/action-list.definition';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import type {
  ConfigVersion,
  Migration,
  ProjectConfiguration,
  StoredPiece,
} from '#lib/documents/config-document';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { collectPieces } from '#lib/config-management/online/tree/pieces';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { applyCommit } from '#lib/config-management/loading/apply-commit';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import { TIMERS } from '#lib/shared/timers';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { BranchPushService } from './branch-push.service';
import { GitConsistencyService } from './git-consistency.service';
import type { PushSignal } from './git-consistency.service';
import { OnlineConfigManagerService } from './online-config-manager.service';
import { OnlineConfigService } from './online-config.service';
import { PendingEditsService } from './pending-edits.service';
import { SavedVersionReloadService } from './saved-version-reload.service';
import { BranchServer } from './testing/branch-server';
import { forgetCommits, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';

useTestPlatform();

/**
 * openPage replaces designer, online and manager, while server and signals last for the whole
 * test. That is how a test loads the page a second time on the same branch.
 */
let designer: Witness;
let server: BranchServer;
let online: OnlineConfigService;
let manager: OnlineConfigManagerService;
let signals: string[];
let following: Subscription;

beforeEach(async () => {
  registerTestKinds();
  const actionLists = { name: 'ActionList', className: 'ActionList', definition: ActionList };
  // The declaration has to be in place before the global configuration is decoded below, because
  // that configuration holds an ActionList piece.
  StaticDecoder.configHelperDeclarations = [actionLists, ...StaticDecoder.configHelperDeclarations];
  const elements = ['a', 'b'].map((id, order) => storedPiece('Panel', id, { order }));
  const pages = [storedPage('home', { elements }), storedPage('list')];
  useConfiguration(pages, storedPiece('ActionList', 'actions'));
  StaticConfig.config.globalConfigEdited = StaticDecoder.configDecodeRec(
    StaticConfig.globalConfigRaw,
    false,
  );
  // The server takes the configuration as its first version, so this must come after
  // useConfiguration and before openPage, which reads server.newest.
  server = new BranchServer(StaticConfig.getWholeConfig());
  signals = [];
  // The subject is static and outlives the injector of a test, so the subscription is ended by
  // hand in afterEach.
  following = GitConsistencyService.saveConfig.subscribe((signal) => signals.push(signal));
  // Failed pushes are part of these tests, and the services log them with console.error.
  vi.spyOn(console, 'error').mockImplementation(() => undefined);
  await openPage();
});
afterEach(async () => {
  following.unsubscribe();
  // Waiting commits outlast a reset of the testing module, so without this the next test would
  // start with the edits of this one.
  await forgetCommits(designer.pending);
  vi.restoreAllMocks();
});

/** Loads the newest version of the branch into a new page of the browser. */
async function openPage(): Promise<void> {
  designer = startDesigner({ provide: HttpBackend, useValue: server });
  // Creating this service also creates PendingEditsService, whose constructor hands its makeEdits
  // to the ConfigAccessorService. That must have happened before the version is passed to the
  // accessor at the end of this function.
  online = TestBed.inject(OnlineConfigService);
  manager = TestBed.inject(OnlineConfigManagerService);
  const version = StaticConfig.config.configVersion as ConfigVersion;
  // The page gets its own copy, so what is edited on the screen cannot change the version that the
  // server holds.
  const configRaw = structuredClone(server.newest);
  // The commit id is the number of versions so far: with the first version alone it is '1', which
  // the first push then names as its baseCommitId.
  Object.assign(version, { configRaw, configCommitId: String(server.versions.length) });
  await firstValueFrom(TestBed.inject(ConfigAccessorService).applyNotPushedCommits(version));
}

const commits = () => designer.pending.getCommits('1234', 'dev');
const messages = async () => (await commits()).map(({ message }) => message);
/**
 * Without a choice, the commits are read at the moment of the push, so a second call sends what
 * the first one left waiting. The first argument is false, so the push neither deletes the stored
 * configuration nor asks for a reload.
 */
const push = async (merge = true, chosen?: PendingCommit[]) =>
  online.saveConfigToWeb(false, 'a good reason', chosen ?? (await commits()), merge);

/** The text of an element, on the branch or on the screen. */
const textOf = (id: string, configuration = StaticConfig.getWholeConfig()) =>
  collectPieces(configuration.pages).find(({ object }) => object.id === id)?.object['text'];

function setText(id: string, text: string): void {
  // The edit is made on a copy, so the piece on the screen still has its old text when the manager
  // receives the new one.
  const elementRaw = structuredClone(ConfigBrowserService.getConfigPieceById(id) as StoredPiece);
  elementRaw.object['text'] = text;
  manager.saveConfigRaw({ type: 'updateElement', elementRaw, orphanRemove: false });
}

/** Somebody else pushes another text. */
function setTheirText(id: string, text: string): void {
  // Copying keeps earlier versions intact, which tests rely on when they hold on to an older one.
  // The commit goes past the services, so the page learns of it when it next reads the branch.
  const configuration = structuredClone(server.newest);
  const piece = collectPieces(configuration.pages).find(({ object }) => object.id === id);
  (piece as StoredPiece).object['text'] = text;
  server.commit(configuration);
}

describe('a push', () => {
  it('sends what the edits change, in their order, and nothing that only this browser knows', async () => {
    setText('a', 'one');
    manager.addPage('new', 'PageBasic');
    setText('a', 'two');
    const [first, second, third] = await commits();
    // The two commits are passed in the wrong order on purpose. They must arrive as first, second,
    // or an older edit could overwrite a newer one.
    await push(false, [second, first]);
    const [sent] = server.pushes;
    expect(sent).toMatchObject({ groupNote: 'a good reason', baseCommitId: '1' });
    // The key lists are compared exactly, so a field kept for this browser, such as change, before
    // or bases, would fail here if it were sent along.
    expect(sent.commits.map(Object.keys)).toEqual(
      Array(2).fill(['id', 'branchName', 'repository', 'impactedConfig', 'message']),
    );
    expect(sent.commits.map(({ id }) => id)).toEqual([first.id, second.id]);
    expect(await messages()).toEqual([third.message]);
    expect(signals).toEqual(['start', 'done']);
    // The third edit was not chosen, so the branch has 'one' while the screen goes on showing
    // 'two'.
    expect([textOf('a', server.newest), textOf('a')]).toEqual(['one', 'two']);
    await push();
    expect([textOf('a', server.newest), designer.conflicts]).toEqual(['two', []]);
  });

  it.each([
    { how: 'is taken', status: 200, left: 0 },
    { how: 'fails', status: 500, left: 1 },
  ])('ends on its own branch when another is opened meanwhile, and $how', async (given) => {
    setText('a', 'mine');
    // A mishap that returns nothing lets the push through, and one that returns a status answers
    // with that instead.
    server.mishaps.push(() => (given.status === 200 ? undefined : given));
    // The push is not awaited yet. saveConfigToWeb notes its branch before its first await, so the
    // switch on the next line comes after the place is fixed as 'dev' and before the answer
    // arrives.
    const push = online.saveConfigToWeb(true, 'a good reason', await commits(), true);
    StaticOnlineConfig.currentGitBranch = 'other';
    // It is still on its way.
    StaticConfig.emptyConfigs();
    await push;
    // The commits are still read from 'dev': a push that was taken settles them there, and one
    // that failed leaves them waiting.
    expect(await messages()).toHaveLength(given.left);
    // What is open by now stays as it is.
    expect(designer.questions).toEqual([]);
    expect(designer.reloads).not.toContain('WebSaveConfig');
    // Once another branch is open, a failure is told in a notice that names 'dev' instead of in
    // the dialog that leads to a reload.
    expect(designer.notices.at(-1)).toContain(given.status === 200 ? 'successfully saved' : 'dev');
  });

  it.each([
    { name: 'before', refusesOlder: true, when: () => setTheirText('b', 'theirs') },
    {
      name: 'while the server was asked',
      refusesOlder: true,
      // This commit is made while the push is being handled, after the page has read the branch,
      // so the page learns late that its base is out of date.
      when: () => server.mishaps.push(() => setTheirText('b', 'theirs')),
    },
  ])('keeps what somebody else pushed $name, and shows it', async ({ when }) => {
    setText('a', 'mine');
    when();
    await push();
    for (const configuration of [server.newest, StaticConfig.getWholeConfig()]) {
      expect(['a', 'b'].map((id) => textOf(id, configuration))).toEqual(['mine', 'theirs']);
    }
    expect([designer.conflicts, await messages()]).toEqual([[], []]);
  });

  // With no answer the edit is neither sent nor given up: the branch keeps 'theirs', the screen
  // keeps 'mine' and one commit waits. Either answer settles the commit, so nothing waits and both
  // sides show the same text.
  it.each([
    { prefers: 'mine' as const, text: 'mine', left: 0 },
    { prefers: 'theirs' as const, text: 'theirs', left: 0 },
    { prefers: undefined, text: 'theirs', left: 1 },
  ])('asks once about what both changed: $prefers', async ({ prefers, text, left }) => {
    setText('a', 'mine');
    setTheirText('a', 'theirs');
    designer.prefers = prefers;
    await push();
    expect(designer.conflicts).toEqual([
      { place: ['a', 'object', 'text'], mine: 'mine', theirs: 'theirs' },
    ]);
    expect(textOf('a', server.newest)).toBe(text);
    expect(textOf('a')).toBe(left ? 'mine' : text);
    expect(await messages()).toHaveLength(left);
    expect(online.webSaveInProgress).toBe(false);
  });

  it('asks again when somebody changed the same once more before it arrived', async () => {
    setText('a', 'mine');
    setTheirText('a', 'theirs');
    // The answer 'mine' was given against 'theirs'. When 'newer' lands before the push does, that
    // answer no longer covers what would be overwritten, so a second question is due.
    server.mishaps.push(() => setTheirText('a', 'newer'));
    designer.prefers = 'mine';
    await push();
    expect(designer.conflicts.map(({ theirs }) => theirs)).toEqual(['theirs', 'newer']);
    expect(textOf('a', server.newest)).toBe('mine');
  });

  it('leaves out what would fail on a new device, and says why', async () => {
    // Gives the global configuration of a version with one migration for each id, and leaves the
    // version itself as it was.
    const settings = (configuration: ProjectConfiguration, ...ids: string[]) => {
      const migrations = Object.fromEntries(ids.map((id) => [id, { id, type: 'customSQL' }]));
      const databaseManager = { class: 'DatabaseManager', object: { migrations } };
      const object = { ...configuration.globalConfig.object, databaseManager };
      return { ...configuration.globalConfig, object } as ProjectConfiguration['globalConfig'];
    };
    const newGlobalConfig = settings(StaticConfig.getWholeConfig(), 'mine');
    manager.saveConfigRaw({ type: 'globalConfig', newGlobalConfig });
    setText('a', 'mine');
    server.commit({ ...server.newest, globalConfig: settings(server.newest, 'theirs') });
    TestBed.inject(BranchPushService).findDatabaseFaults = ({ migrations }) =>
      Promise.resolve(Object.keys(migrations ?? {}).length > 1 ? ['both add a column'] : []);
    await push();
    expect(await messages()).toEqual(['Update globale config']);
    expect(textOf('a', server.newest)).toBe('mine');
    expect(designer.notices.join()).toContain('1 commit(s) en attente : both add a column');
  });

  it.each([
    { what: 'does not know them', isTold: true },
    { what: 'was sent them', isUpdated: true, isTold: false },
    { what: 'follows the server', backEndFollows: true, isTold: false },
  ])('of migrations tells when the back end $what', async (given) => {
    const migration: Migration = { id: '01', type: 'createTable', tableName: 'visit', fields: [] };
    const { globalConfig } = structuredClone(StaticConfig.getWholeConfig());
    globalConfig.object.databaseManager = {
      class: 'DatabaseManager',
      object: { migrations: { '01': migration } },
    };
    manager.saveConfigRaw({ type: 'globalConfig', newGlobalConfig: globalConfig });
    server.backEndFollows = !!given.backEndFollows;
    if (given.isUpdated) {
      const schema = { migrations: [migration], tables: [], database: '' };
      // updateBackEnd remembers the JSON text of a migration once the request has succeeded, so
      // the observable has to run to its end before the push.
      await firstValueFrom(online.updateBackEnd(schema));
    }
    await push();
    expect(designer.notices.join().includes('Update back')).toBe(given.isTold);
    expect(designer.notices.join()).toContain('« visit » ne peut pas être synchronisée');
    setText('a', 'mine');
    // Emptying the list leaves the notices of the second push alone. That push changes only a
    // text, so the migration must not be mentioned again.
    designer.notices.length = 0;
    await push();
    expect(designer.notices.join()).not.toMatch(/Update back|synchronisée/);
  });

  it('asks about a whole page where only that is known of an edit', async () => {
    setText('a', 'mine');
    const [edit] = await commits();
    // The stored commit is removed first, then added again without change and before, so that
    // nothing finer than the page it touches is known of it.
    await forgetCommits(designer.pending);
    await designer.pending.addCommit('1234', 'dev', {
      ...edit,
      change: undefined,
      before: undefined,
    });
    setTheirText('b', 'theirs');
    designer.prefers = 'mine';
    await push();
    expect(designer.conflicts.map(({ place }) => place)).toEqual([['page home']]);
    // Choosing 'mine' takes the whole page as it was here, which is why the other person's text on
    // b is gone too.
    expect(['a', 'b'].map((id) => textOf(id, server.newest))).toEqual(['mine', undefined]);
  });

  it('leaves out what was dropped since it was chosen', async () => {
    setText('a', 'dropped');
    setText('b', 'mine');
    const chosen = await commits();
    // The chosen list is out of date from here on: it still holds the first commit, which has been
    // settled as dropped.
    await designer.pending.settleCommits('1234', 'dev', [chosen[0].id], 'dropped');
    await push(true, chosen);
    expect(['a', 'b'].map((id) => textOf(id, server.newest))).toEqual([undefined, 'mine']);
  });

  it('leaves out what another tab drops at that moment', async () => {
    setText('a', 'dropped');
    setText('b', 'mine');
    const [{ id }] = await commits();
    // The original method is bound before the spy takes its place, so the replacement can drop the
    // commit and then go on as usual.
    const noteSent = designer.pending.noteSent.bind(designer.pending);
    vi.spyOn(designer.pending, 'noteSent').mockImplementationOnce(async (...sent) => {
      await designer.pending.settleCommits('1234', 'dev', [id], 'dropped');
      return noteSent(...sent);
    });
    await push();
    expect(['a', 'b'].map((each) => textOf(each, server.newest))).toEqual([undefined, 'mine']);
  });

  it('ends when the server only says that somebody was faster', async () => {
    setText('a', 'mine');
    const refusal = { status: 409, error: { errorCode: 'BranchMovedException' } };
    // Five refusals are queued and three must be left, so the push tries twice and then gives up.
    // No newer version exists on the server, so reading the branch again could not help.
    server.mishaps.push(...Array.from({ length: 5 }, () => () => refusal));
    await push();
    expect([server.mishaps.length, designer.questions[0]?.title]).toEqual([
      3,
      'Echec de la sauvegarde',
    ]);
    expect(await messages()).toHaveLength(1);
  });

  it('whose answer was lost is no change of somebody else', async () => {
    setText('a', 'one');
    setText('a', 'two');
    // The server takes the commits and then answers 500, so the page believes that nothing
    // arrived. The next push must recognise its own text on the branch instead of asking about it.
    server.mishaps.push(({ commits: sent }) => {
      server.commit(
        sent.reduce((all, { impactedConfig }) => applyCommit(all, impactedConfig), server.newest),
      );
      return { status: 500 };
    });
    await push();
    expect(await messages()).toHaveLength(2);
    await push(false);
    expect([textOf('a', server.newest), designer.conflicts, await messages()]).toEqual([
      'two',
      [],
      [],
    ]);
  });

  it.each([
    { what: 'refused', status: 500, reloads: ['WebSaveConfig'] },
    {
      what: 'refused for another reason than a newer commit',
      status: 409,
      reloads: ['WebSaveConfig'],
    },
    { what: 'refused while something typed is kept', status: 500, isTyping: true, reloads: [] },
    { what: 'lost on the way', status: 500, isSilent: true, reloads: [] },
  ])('that is $what keeps all commits', async ({ status, isTyping, isSilent = false, reloads }) => {
    // EMPTY ends without a value, so permission to reload does not come while something typed is
    // kept.
    TestBed.inject(SavedVersionReloadService).mayReload = () => (isTyping ? EMPTY : of(true));
    setText('a', 'mine');
    server.mishaps.push(() => {
      // The server falls silent only when the push reaches it, so the reads before that still get
      // their answers.
      server.isSilent = isSilent;
      return { status, error: { errorCode: 'ConflictException' } };
    });
    await push();
    expect(designer.questions[0].title).toBe('Echec de la sauvegarde');
    // The server may keep silent for a while.
    expect(designer.notices[0]).toContain('continuer à travailler');
    expect(designer.reloads.filter((scenario) => scenario !== 'page')).toEqual(reloads);
    expect(signals).toEqual(['start', 'error']);
    expect(await messages()).toHaveLength(1);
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
    // The commit is set before the service is created on the next line, and that creation is
    // needed for the signals to be heard at all.
    StaticOnlineConfig.currentGitCommit = commit;
    const check = vi.spyOn(TestBed.inject(GitConsistencyService), 'checkConsistency');
    const checkedAt: number[] = [];
    // At the top of each round exactly that many seconds have passed. A 'done' at 70 is due at
    // 190, while the one at 0 would have been due at 120 had the 'start' at 60 not called it off.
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

describe('two minutes after a push', () => {
  const check = () => firstValueFrom(TestBed.inject(GitConsistencyService).checkConsistency());

  it('later work of others is taken over without a word', async () => {
    setText('a', 'mine');
    setText('b', 'mine');
    await push();
    setText('b', 'newer');
    const edit = manager.addElement('Panel', 'page-list')?.id as string;
    await push();
    manager.deleteElement(ConfigBrowserService.getConfigPieceById(edit) as StoredPiece, 'remove');
    await push();
    setText('b', 'newest');
    // What is being typed is no difference.
    StaticConfig.translations['fr'] = { hello: 'Sal' };
    setTheirText('a', 'theirs');
    // The text 'theirs' is later work on top of the push, not a loss, so the check passes and the
    // screen takes it over. The edit of b that still waits is made again on top.
    expect(await check()).toBe(true);
    expect([textOf('a'), textOf('b'), designer.questions]).toEqual(['theirs', 'newest', []]);
    expect(StaticConfig.translations['fr']).toEqual({ hello: 'Sal' });
  });

  it.each([{ agrees: true }, { agrees: false }])(
    'edits that somebody else replaced are named and offered again (agrees: $agrees)',
    async ({ agrees }) => {
      TestBed.inject(GitConsistencyService);
      server.refusesOlder = false;
      const older = server.newest;
      setText('a', 'mine');
      manager.addPage('new', 'PageBasic');
      await push();
      // Only the first page goes back to its older state. The added page stays, so a single edit
      // counts as lost, and the pattern below allows no comma that would separate a second one.
      server.commit({ ...server.newest, pages: [older.pages[0], ...server.newest.pages.slice(1)] });
      setTheirText('b', 'theirs');
      designer.agrees = agrees;
      vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
      GitConsistencyService.saveConfig.next('done');
      vi.advanceTimersByTime(120_000);
      vi.useRealTimers();
      // While edits are lost, checkPushed leaves the screen alone. The other person's text on b
      // appears once settleLost has followed the branch, so it shows that the question has been
      // answered and dealt with.
      await vi.waitFor(() => expect(textOf('b')).toBe('theirs'));
      expect(designer.questions).toHaveLength(1);
      expect(designer.questions[0].message).toMatch(/branche : Update element a [^,]+\.$/);
      expect(textOf('a')).toBe(agrees ? 'mine' : undefined);
      await push();
      expect(textOf('a', server.newest)).toBe(agrees ? 'mine' : undefined);
    },
  );

  it('a lost edit waits again where it stood, before what was done since', async () => {
    server.refusesOlder = false;
    const older = server.newest;
    setText('a', 'mine');
    await push();
    setText('a', 'newer');
    server.commit(older);
    const [place, edits] = [getEditedBranch(), TestBed.inject(PendingEditsService)];
    await edits.settleLost(place, await edits.checkPushed(place), true);
    // Both edits wait now. The restored one stands before the newer one, so 'newer' is made last
    // and wins on the screen.
    expect([await messages(), textOf('a')]).toEqual([Array(2).fill(expect.any(String)), 'newer']);
    await push();
    expect([textOf('a', server.newest), designer.conflicts]).toEqual(['newer', []]);
  });

  it('an edit is not certain because another tab checked its own, older ones a moment later', async () => {
    server.refusesOlder = false;
    const older = server.newest;
    setText('a', 'mine');
    await push();
    // Nothing is lost yet, but the push is younger than half the check interval, so checkPushed
    // does not confirm it. Were it confirmed here, the loss below would go unnoticed.
    expect(await check()).toBe(true);
    server.commit(older);
    expect(await check()).toBe(false);
  });

  it('lost edits are named though the page was loaded since', async () => {
    server.refusesOlder = false;
    const older = server.newest;
    setText('a', 'mine');
    await push();
    server.commit(older);
    // This discards the services but not the stored commits or the server, as loading the page
    // again would.
    TestBed.resetTestingModule();
    await openPage();
    expect(textOf('a')).toBeUndefined();
    const { consistencyCheck } = TIMERS;
    // With a delay of 0 the check is due at once, counted from the time stored with the pushed
    // edit. TIMERS is shared, so the former value is put back afterwards.
    Object.assign(TIMERS, { consistencyCheck: 0 });
    TestBed.inject(GitConsistencyService);
    await vi.waitFor(() => expect(textOf('a')).toBe('mine'));
    Object.assign(TIMERS, { consistencyCheck });
    expect(designer.questions).toHaveLength(1);
  });

  it('a server that can’t be read is a reason to load again, once', async () => {
    server.refusesOlder = false;
    setText('a', 'mine');
    await push();
    server.isSilent = true;
    expect(await check()).toBe(false);

    TestBed.resetTestingModule();
    // openPage takes the version straight from the server object, so it works although the server
    // is silent. It also replaces designer, so the questions counted at the end are those of the
    // second page.
    await openPage();
    const { consistencyCheck } = TIMERS;
    Object.assign(TIMERS, { consistencyCheck: 0 });
    const laterCheck = vi.spyOn(TestBed.inject(GitConsistencyService), 'checkConsistency');
    await vi.waitFor(() => expect(laterCheck).toHaveBeenCalledOnce());
    Object.assign(TIMERS, { consistencyCheck });
    expect(await check()).toBe(false);
    expect(designer.questions).toEqual([]);
  });
});
