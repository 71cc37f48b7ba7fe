/*
 * Drives the manager against a small configuration: the page home with the panels a, b and c, and
 * the empty page list. Results are read from the loaded configuration, from the commits kept for
 * project 1234 on the branch dev, and from the witness that startDesigner answers, which collects
 * notices, questions and reloads. Since the configuration is static state, it is laid out anew
 * before each test, and kept commits are forgotten afterwards. The live tests also answer the HTTP
 * requests by hand, one after the other.
 */
import { TestBed } from '@angular/core/testing';
import type { ChangeRecord } from '#lib/config-management/online/editing/change-record';
import { ConfigLocalStorageService } from '#lib/config-management/loading/settings/config-local-storage.service';
import type { StoredPiece } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { OnlineConfigManagerService } from './online-config-manager.service';
import { OnlineConfigService } from './online-config.service';
import { SERVER, forgetCommits, startDesigner } from './testing/designer';
import type { Witness } from './testing/designer';

useTestPlatform();

let designer: Witness;
let manager: OnlineConfigManagerService;

beforeEach(() => {
  registerTestKinds();
  // The index becomes the order, so a, b and c stand at 0, 1 and 2; the placement tests count on
  // it.
  const elements = ['a', 'b', 'c'].map((id, order) => storedPiece('Panel', id, { order }));
  useConfiguration([storedPage('home', { elements }), storedPage('list')]);
  designer = startDesigner();
  manager = TestBed.inject(OnlineConfigManagerService);
});
afterEach(async () => {
  // Awaited, so that commits of one test do not turn up in the counts of the next.
  await forgetCommits(designer.pending);
  vi.restoreAllMocks();
});

/**
 * A function, so that each use reads the commits as they are at that moment.
 */
const commits = () => designer.pending.getCommits('1234', 'dev');
const idsOf = (route: string) =>
  (ConfigBrowserService.getPage(route)?.object.elements ?? []).map(({ object }) => object.id);
const newPage: ChangeRecord = { type: 'addPage', addPageRoute: 'new', pageRaw: storedPage('new') };

describe('an edit', () => {
  it('changes the configuration, is kept as a commit and shown', async () => {
    const [before] = StaticConfig.pagesRow;
    expect(manager.addPage('new', 'PageBasic')).toBe(true);
    expect(StaticConfig.pagesRow.map(({ object }) => object.route)).toEqual([
      'home',
      'list',
      'new',
    ]);
    // Compares identity: a page that the edit does not touch stays the same object and is not
    // replaced by a copy.
    expect(StaticConfig.pagesRow[0]).toBe(before);
    expect(designer.reloads).toEqual(['page']);
    expect(await commits()).toEqual([
      expect.objectContaining({
        branchName: 'dev',
        message: 'Add page new',
        impactedConfig: { pages: [StaticConfig.pagesRow[2]] },
        bases: { 'page new': '1' },
      }),
    ]);
  });

  // The saved settings name another project beforehand; the edit has to write the open one back.
  it('goes on with this project, also while another one was open last', () => {
    const settings = TestBed.inject(ConfigLocalStorageService);
    settings.saveState({ ...settings.getSavedState(), projectCode: 'other' });
    manager.addPage('new', 'PageBasic');
    expect(settings.getSavedState().projectCode).toBe('1234');
  });

  // Each change breaks one rule alone: the page with a taken route has an id of its own. The
  // second case adds to list an id that home holds, so ids have to be unique across pages.
  it.each<{ name: string; change: ChangeRecord; notice: string }>([
    {
      name: 'a route that exists',
      change: { type: 'addPage', pageRaw: storedPage('list', { id: 'other' }) },
      notice: 'duplicate routes (list)',
    },
    {
      name: 'an id that exists',
      change: {
        type: 'addElement',
        parentElementRaw: storedPage('list'),
        elementRaw: storedPiece('Panel', 'a'),
      },
      notice: 'duplicate ids (a)',
    },
  ])('with $name is taken back, and later ones are saved', async ({ change, notice }) => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // A deep copy, as a mere reference would be compared with itself if the configuration were
    // changed in place.
    const before = structuredClone(StaticConfig.getWholeConfig());
    expect(manager.saveConfigRaw(change)).toBe(false);
    expect(designer.notices).toEqual([`Cannot save config, ${notice}`]);
    expect(StaticConfig.getWholeConfig()).toEqual(before);
    // No commit was kept and nothing reloaded. The save after it shows that a refusal does not
    // block later edits.
    expect([await commits(), designer.reloads]).toEqual([[], []]);
    expect(manager.saveConfigRaw(newPage)).toBe(true);
  });

  it('is kept where the page still holds a kind that is no more', async () => {
    // Pushed straight into the loaded page, so that the odd piece is there before any save looks
    // at it.
    StaticConfig.pagesRow[0].object.elements?.push(storedPiece('Log', 'old'));
    expect(manager.addElement('Panel', 'page-home')).not.toBeNull();
    expect(await commits()).toHaveLength(1);
  });

  it('is refused while a commit is shown as it was', () => {
    StaticOnlineConfig.currentGitCommit = 'c1';
    // A type that does not exist would throw once the change is carried out; the plain false shows
    // that the refusal comes first.
    expect(manager.saveConfigRaw({ type: 'unknown' } as unknown as ChangeRecord)).toBe(false);
    expect(designer.questions.map(({ title }) => title)).toEqual(["Impossible d'enregistrer"]);
  });

  it('of "master" is shown until the next load, and not kept', async () => {
    StaticOnlineConfig.currentGitBranch = 'master';
    expect(manager.saveConfigRaw(newPage)).toBe(true);
    // Two pages from the setup and the new one: the edit is applied although no commit is kept.
    expect(StaticConfig.pagesRow).toHaveLength(3);
    expect(designer.notices).toEqual(["Cannot save on 'master' branch"]);
    expect(await designer.pending.countCommits('1234', 'master')).toBe(0);
  });

  // The last case uses a name that every object inherits, so looking up the type must not take an
  // inherited member for a handler.
  it.each<[change: object, error: string]>([
    [{ type: 'updateElement', elementRaw: {} }, 'orphanRemove is mandatory'],
    [{ type: 'migration' }, 'migrationImpact is mandatory'],
    [{ type: 'translations', newTranslation: {} }, 'newTranslationLocale is mandatory'],
    [{ type: 'toString' }, 'no other value accepted'],
  ])('fails when it is incomplete: %o', (change, error) => {
    expect(() => manager.saveConfigRaw(change as ChangeRecord)).toThrow(error);
  });
});

describe('a dropped element', () => {
  // The orders before renumbering are 0, -1, 1.1 and 2.1. The first ties with a and comes after
  // it, as the new piece stands behind its equals. An unknown id leads to the end.
  it.each([
    { after: undefined, ids: ['a', 'b', 'c'], place: 1 },
    { after: 'first-place-container-page-home', place: 0 },
    { after: 'b', place: 2 },
    { after: 'elsewhere', place: 3 },
  ])('after $after stands at place $place', ({ after, place }) => {
    const id = manager.addElement('Panel', 'page-home', after)?.id;
    expect(idsOf('home').indexOf(id as string)).toBe(place);
    const { elements = [] } = StaticConfig.pagesRow[0].object;
    // The save turns the fractions and the -1 into whole numbers from 0 on.
    expect(elements.map(({ object }) => object['order'])).toEqual([0, 1, 2, 3]);
  });

  it('takes the cell of the grid that it is dropped into, and leaves it there', () => {
    const moved = () => ConfigBrowserService.getConfigPieceById('c') as StoredPiece;
    // Panel a is empty, so c gets -1 and is renumbered to 0.
    manager.moveElement('c', 'first-place-container', 'a', { row: '1', col: '2' });
    expect(moved().object).toMatchObject({ row: '1', col: '2', order: 0 });
    expect(idsOf('home')).toEqual(['a', 'b']);
    manager.moveElement('c', 'b', 'page-home');
    // Row and column are gone. Put after b at 1, c gets 1.1, which becomes 2.
    expect(moved().object).toEqual({ id: 'c', order: 2 });
  });

  it('does not go into itself', () => {
    vi.spyOn(console, 'error').mockImplementation(() => undefined);
    // This first move is allowed and puts b into a. The second would put a into its own child, so
    // one notice is expected and home keeps a and c.
    manager.moveElement('b', undefined, 'a');
    manager.moveElement('a', undefined, 'b');
    expect(designer.notices).toEqual(['element with id a drop inside itself']);
    expect(idsOf('home')).toEqual(['a', 'c']);
  });
});

describe('the page on screen', () => {
  const restored = () => TestBed.inject(ConfigLocalStorageService).getSavedState().pageData;

  it('opens under its new name', async () => {
    manager.changePageName('début');
    expect(restored()?.currentRoute).toBe('début');
    expect(StaticOnlineConfig.selectedPage).toBe('début');
    const [{ impactedConfig }] = await commits();
    // In the commit, a rename also counts as the deletion of the old route.
    expect(impactedConfig.deletedRoutes).toEqual(['home']);
  });

  it('does not open again once it is deleted', () => {
    manager.changePageName('start');
    manager.deletePage('list');
    expect(restored()).not.toBeNull();
    // Set by hand, as deletePage compares with the route on screen and renaming alone does not
    // change it here.
    StaticConfig.currentState.value.currentRoute = 'start';
    manager.deletePage('start');
    expect(restored()).toBeNull();
  });
});

describe('in live mode', () => {
  const url = `${SERVER}/config/1234/save-config-live/live1234`;
  // Requests go out some time after the edit, and expectOne throws until then, so it is tried
  // again until one is there.
  const request = async (address: string) =>
    vi.waitFor(() => designer.http.expectOne(address, address));

  const follow = async () => {
    StaticOnlineConfig.live = true;
    // Not awaited, because its request is answered only by the next statement.
    void TestBed.inject(OnlineConfigService).savingLiveFull();
    (await request(`${url}/full`)).flush({});
  };

  it('phones get each edit in turn, and everything after a failure', async () => {
    await follow();
    manager.saveConfigRaw(newPage);
    manager.addPage('newer', 'PageBasic');
    const first = await request(url);
    // The second edit has been made as well, but while the first is unanswered there is no request
    // for everything.
    designer.http.expectNone(`${url}/full`);
    first.flush({}, { status: 500, statusText: 'broken' });
    const whole = await request(`${url}/full`);
    // Home, list and new: the whole configuration is sent as it was after the first edit. The page
    // newer is not in it and follows as an edit of its own.
    expect(whole.request.body.pages).toHaveLength(3);
    whole.flush({});
    const second = await request(url);
    expect(second.request.body.message).toBe('Add page newer');
    second.flush({});
    await vi.waitFor(() => expect(designer.notices).toHaveLength(3));
    // Both commits are kept, whatever became of the live request.
    expect(await commits()).toHaveLength(2);
  });

  it('phones get everything first after a load, and nothing of another project', async () => {
    await follow();
    manager.addPage('of one project', 'PageBasic');
    useConfiguration([storedPage('of the other')]);
    // With another code the loaded configuration counts as another project, while the edit of the
    // first one is still waiting to be sent.
    StaticConfig.config.code = 'other';
    manager.addPage('new', 'PageBasic');
    const edit = await request(url);
    expect(edit.request.body.message).toBe('Add page of one project');
    edit.flush({});
    // Only the first 1234 is replaced, so the project in the address changes and the ending
    // live1234 stays.
    const whole = await request(`${url.replace('1234', 'other')}/full`);
    // The new page is already part of the whole, which takes the place of a first single edit for
    // this project.
    expect(whole.request.body.pages).toMatchObject([
      { object: { route: 'of the other' } },
      { object: { route: 'new' } },
    ]);
    whole.flush({});
  });
});
