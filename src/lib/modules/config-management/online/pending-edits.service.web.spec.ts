/*
 * Checks what is left of the edited configuration once a recorded edit is dropped, pushed or
 * applied again to newly read pages. The tests record edits through the manager, take the
 * resulting commits from the designer's pending list, drop or settle one, then look up pieces by
 * id. Some serve other pages and load again, which shows what the remaining commits do by
 * themselves. The configuration is static state, so the hooks set it up anew and forget the
 * commits.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { ConfigAccessorService } from '#lib/config-management/loading/config-accessor.service';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import { getEditedBranch } from '#lib/config-management/model/state/edited-branch';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { applyOrigin } from '#lib/config-management/online/editing/inheritance';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { ConfigVersion, StoredPiece } from '#lib/documents/config-document';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { OnlineConfigManagerService } from './online-config-manager.service';
import { PendingEditsService } from './pending-edits.service';
import { forgetCommits, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';

useTestPlatform();

let designer: Witness;
let manager: OnlineConfigManagerService;
let edits: PendingEditsService;

beforeEach(async () => {
  registerTestKinds();
  useConfiguration(pages());
  designer = startDesigner();
  manager = TestBed.inject(OnlineConfigManagerService);
  edits = TestBed.inject(PendingEditsService);
  await load(StaticConfig.config.configVersion as ConfigVersion);
});
// The tests take index 0 for their own first edit, which holds only while no commit is left from
// the test before.
afterEach(() => forgetCommits(designer.pending));

/**
 * A function, so that what a test does to the pieces of one call never reaches the pages of the
 * next.
 */
const pages = () => [
  storedPage('home', { elements: ['a', 'b'].map((id) => storedPiece('Panel', id)) }),
  storedPage('list', { elements: [storedPiece('Panel', 'c')] }),
];
const load = (version: ConfigVersion) =>
  firstValueFrom(TestBed.inject(ConfigAccessorService).applyNotPushedCommits(version));
const commits = () => designer.pending.getCommits('1234', 'dev');
const routes = () => StaticConfig.pagesRow.map(({ object }) => object.route);
const find = (id: string) => ConfigBrowserService.getConfigPieceById(id) as StoredPiece;
/**
 * The index counts in the list as it is at the call: once a first edit is dropped or pushed, 0
 * means the one after it.
 */
const drop = async (index: number) => edits.drop(getEditedBranch(), (await commits())[index].id);

function setText(id: string, text: string): void {
  const elementRaw = structuredClone(find(id));
  elementRaw.object['text'] = text;
  manager.saveConfigRaw({ type: 'updateElement', elementRaw, orphanRemove: false });
}

it('a dropped edit is gone at once, from later edits of its page and after the next load', async () => {
  setText('a', 'dropped');
  setText('b', 'kept');
  await drop(0);
  expect([find('a').object['text'], find('b').object['text']]).toEqual([undefined, 'kept']);
  // Recorded after the drop: if this commit still carried the page with 'dropped' in it, the load
  // below would bring that text back to a.
  setText('b', 'newer');
  useConfiguration([
    storedPage('home', { elements: ['a', 'b'].map((id) => storedPiece('Panel', id)) }),
  ]);
  // The pages served now hold no text, so 'newer' can only come from a commit applied over them.
  await load(StaticConfig.config.configVersion as ConfigVersion);
  expect([find('a').object['text'], find('b').object['text']]).toEqual([undefined, 'newer']);
});

it('a page whose new name is dropped shows under the old one, with what was done since', async () => {
  TestBed.inject(ConfigLocalStorageService).saveState({
    ...TestBed.inject(ConfigLocalStorageService).getSavedState(),
    projectCode: '1234',
  });
  manager.changePageName('start');
  // The screen is on the renamed page, so the drop has to lead it back: the saved route checked
  // below must be 'home'.
  StaticConfig.currentState.value.currentRoute = 'start';
  setText('a', 'kept');
  // Commit 0 is the renaming. The text was set under 'start' and must now be found under 'home'.
  await drop(0);
  expect([routes(), find('a').object['text']]).toEqual([['home', 'list'], 'kept']);
  const { pageData } = TestBed.inject(ConfigLocalStorageService).getSavedState();
  expect(pageData?.currentRoute).toBe('home');
  expect(manager.addPage('new', 'PageBasic')).toBe(true);
});

it('what follows an element that was its origin only with a dropped edit is in step with it', async () => {
  const origin = structuredClone(find('c'));
  // One edit gives c both the text and its origin mark, so dropping it takes the two away
  // together.
  Object.assign(origin.object, {
    text: 'dropped',
    inheritData: { isOrigin: true, originLabel: 'C' },
  });
  manager.saveConfigRaw({ type: 'updateElement', elementRaw: origin, orphanRemove: false });
  // a is brought in line with c while c still has the text, and saved as a second commit that
  // outlives the first.
  const follower = applyOrigin(find('a'), find('c'));
  manager.saveConfigRaw({ type: 'updateElement', elementRaw: follower, orphanRemove: false });
  await drop(0);
  // Also once all is certain about the dropped one.
  await designer.pending.confirmCommits(
    getEditedBranch(),
    await designer.pending.getKnownCommits('1234', 'dev'),
  );
  useConfiguration(pages());
  await load(StaticConfig.config.configVersion as ConfigVersion);
  expect(find('a').object['text']).toBeUndefined();
  expect(manager.addPage('new', 'PageBasic')).toBe(true);
});

it('a pushed edit stays on the screen until the branch is read with it', async () => {
  setText('a', 'pushed');
  setText('b', 'dropped');
  const [{ id }] = await commits();
  await designer.pending.settleCommits('1234', 'dev', [id], 'pushed');
  await drop(0);
  expect([find('a').object['text'], find('b').object['text']]).toEqual(['pushed', undefined]);
});

it('a pushed edit stays on the screen when the branch was read again just before', async () => {
  // Copied before the edit, these pages stand for a branch read without it. The name hides the
  // function above.
  const { pages } = structuredClone(StaticConfig.getWholeConfig());
  setText('a', 'pushed');
  const [{ id }] = await commits();
  await designer.pending.settleCommits('1234', 'dev', [id], 'pushed');
  useConfiguration(pages);
  StaticConfig.config.code = '1234';
  await load(StaticConfig.config.configVersion as ConfigVersion);
  expect(find('a').object['text']).toBe('pushed');
});

it('a page that one tab renamed while another one changed it is loaded once', async () => {
  const configuration = StaticConfig.getWholeConfig();
  manager.changePageName('start');
  // The other tab has not heard of it.
  (StaticConfig.config.configVersion as ConfigVersion).configRaw = configuration;
  setText('a', 'other');
  useConfiguration(configuration.pages);
  await load(StaticConfig.config.configVersion as ConfigVersion);
  // The two commits concern one page under two names. A third route here would mean that it was
  // loaded twice.
  expect([routes(), find('a').object['text']]).toEqual([['start', 'list'], 'other']);
});

it('an edit waits, with its reason, when what it changes went with a dropped one', async () => {
  const id = manager.addElement('Panel', 'page-home')?.id as string;
  setText(id, 'mine');
  await drop(0);
  expect(find(id)).toBeUndefined();
  // Only the commit that set the text is left, and its id is the key of the reason.
  const [waiting] = await commits();
  expect(edits.failures.get(waiting.id)).toBe(`${id} n'existe pas sans le commit qui l'ajoute`);
});

it('what is typed in the tests stays', async () => {
  setText('a', 'dropped');
  // Written straight into the configuration, the tag belongs to no commit, so applying commits
  // again could not restore it.
  const { configRaw } = StaticConfig.config.configVersion as ConfigVersion;
  configRaw.tests = { scenarios: [], tag: 'typed', coreCommitId: '' };
  await drop(0);
  expect(StaticConfig.getWholeConfig().tests?.tag).toBe('typed');
});
