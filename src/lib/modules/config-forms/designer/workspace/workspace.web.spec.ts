/*
 * Tests the page and element forms, the git card and the form around them against a small
 * configuration held in static state. The tests put an element in hand with focus, press buttons
 * by their text, and then read the stored tree, the focused element, the notices or the open
 * requests. Typed but unsaved changes are made through OpenPiecesService, as several tests are
 * about what becomes of them.
 */
import { TestBed } from '@angular/core/testing';
import type { ComponentFixture } from '@angular/core/testing';
import { BehaviorSubject } from 'rxjs';
import {
  SERVER,
  forgetCommits,
  startDesigner,
} from '#lib/config-management/online/testing/designer';
import type { Witness } from '#lib/config-management/online/testing/designer';
import { ConfigParametersService } from '#lib/config-management/loading/settings/config-parameters.service';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import type { ConfigHelperRegistryEntry } from '#lib/config-management/model/registries/registry-entry';
import { ConnectionService } from '#lib/config-management/online/connection.service';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import type { FocusedElement } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import type { OpenPiece } from '#lib/config-forms/designer/form/open-piece';
import { applyOrigin } from '#lib/config-management/online/editing/inheritance';
import { OnlineConfigManagerService } from '#lib/config-management/online/online-config-manager.service';
import { OpenPiecesService } from '#lib/config-forms/designer/form/open-pieces.service';
import { AccessStoreService } from '#lib/storage/store/access-store.service';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { ElementClipboardService } from './page/element-clipboard.service';
import { ElementConfigFormComponent } from './page/element-config-form.component';
import { OnlineConfigFormComponent } from './online-config-form.component';
import { PageFormComponent } from './page/page-form.component';
import { GitComponent } from './versions/git.component';

useTestPlatform();

let designer: Witness;

beforeEach(() => {
  registerTestKinds();
  // The index serves as the order, so a comes before b on the home page. The page "list" has no
  // elements of its own.
  const elements = ['a', 'b'].map((id, order) => storedPiece('Panel', id, { order }));
  useConfiguration([storedPage('home', { elements }), storedPage('list')]);
  designer = startDesigner();
  // The focus is static and would otherwise carry over from the test before.
  StaticOnlineConfig.focusedElement = new BehaviorSubject<FocusedElement>({});
});
afterEach(async () => {
  // Awaited, so that the next test does not start while the commits are still being removed.
  await forgetCommits(designer.pending);
});

const focus = (id: string) => {
  // The cast only quiets the compiler: an id that is not in the configuration would be passed on
  // as undefined.
  const stored = ConfigBrowserService.getConfigPieceById(id);
  StaticOnlineConfig.updateFocusedElement(stored as NonNullable<typeof stored>);
};
const idsOnPage = () =>
  ConfigBrowserService.getPage('home')?.object.elements?.map(({ object }) => object.id);

function press(screen: ComponentFixture<unknown>, text: string): void {
  const element = screen.nativeElement as HTMLElement;
  const button = [...element.querySelectorAll('button')].find((each) =>
    each.textContent.includes(text),
  );
  // The text is given as the message, so a failure names the button that was looked for.
  expect(button, text).toBeDefined();
  button?.click();
  screen.detectChanges();
}

describe('a press on the palette', () => {
  beforeEach(() => {
    const [panel] = StaticDecoder.configHelperDeclarations;
    // Copies the first registered kind under another name, so the kinds below differ by name
    // alone.
    const alias = (name: string) => ({ ...(panel as ConfigHelperRegistryEntry), name });
    StaticDecoder.configHelperDeclarations = [
      ...StaticDecoder.configHelperDeclarations,
      alias('GridContainer'),
      alias('Form'),
      alias('Collection'),
      alias('Question'),
    ];
    // The palette is left with two entries, a block and a question; the cast spares the fields
    // that these tests do not need.
    StaticDecoder.elementDeclarations = [
      { ...alias('Panel'), elementType: 'block', elementCategory: 'basic' },
      { ...alias('Question'), elementType: 'question', elementCategory: 'question' },
    ] as never;
    const inside = storedPiece('Panel', 'inside', { row: '1', col: '2' });
    // The page holds a panel, a grid with one panel in cell 1/2, and a form with an empty
    // collection. This replaces the configuration of the outer beforeEach, which has already run.
    const elements = [
      storedPiece('Panel', 'a', { order: 0 }),
      storedPiece('GridContainer', 'grid', { order: 1, elements: [inside] }),
      storedPiece('Form', 'form', {
        order: 2,
        elements: [storedPiece('Collection', 'parts')],
      }),
    ];
    useConfiguration([storedPage('home', { elements }), storedPage('list')]);
    StaticConfig.config.code = '1234';
  });
  // Static as well, so it is emptied for the tests outside this group.
  afterEach(() => (StaticDecoder.elementDeclarations = []));

  // A panel lands right behind the element in hand: behind a, at index 0, that is 1, and beside
  // "inside" it also takes over cell 1/2. A question goes into the form, behind the collection
  // already there, or into the empty collection at 0.
  it.each([
    { inHand: 'a', kind: 'Panel', parent: 'page-home', place: 1, cell: [] },
    { inHand: 'inside', kind: 'Panel', parent: 'grid', place: 1, cell: ['1', '2'] },
    { inHand: 'form', kind: 'Question', parent: 'form', place: 1, cell: [] },
    { inHand: 'parts', kind: 'Question', parent: 'parts', place: 0, cell: [] },
  ])('adds a $kind beside or into $inHand', ({ inHand, kind, parent, place, cell }) => {
    const screen = TestBed.createComponent(PageFormComponent);
    screen.detectChanges();
    focus(inHand);
    press(screen, kind);
    // The id of the new element is not known beforehand. It is read from the focus, which moves to
    // what was added.
    const { id, row, col } = StaticOnlineConfig.focusedElement.value.raw?.object ?? {};
    const { elements } = ConfigBrowserService.getConfigPieceById(parent)?.object ?? {};
    expect((elements as StoredPiece[]).findIndex(({ object }) => object.id === id)).toBe(place);
    // Outside a grid both values are undefined, and the filter leaves the empty list that the
    // table expects.
    expect([row, col].filter(Boolean)).toEqual(cell);
  });

  // A pasted element goes to the end of its parent. A question goes into the form or collection in
  // hand, whereas a panel goes to the page even with the form in hand.
  it.each([
    { inHand: 'form', kind: 'Question', parent: 'form' },
    { inHand: 'parts', kind: 'Question', parent: 'parts' },
    { inHand: 'form', kind: 'Panel', parent: 'page-home' },
    { inHand: 'a', kind: 'Question', parent: 'page-home' },
  ])('leaves a copied $kind to be pasted into $parent from $inHand', (given) => {
    const clipboard = TestBed.inject(ElementClipboardService);
    clipboard.copyElement(storedPiece(given.kind, 'copied'));
    focus(given.inHand);
    clipboard.pasteElement();
    // Pasting moves the focus to the pasted element, whose id is compared with that of the last
    // child.
    const { id } = StaticOnlineConfig.focusedElement.value.raw?.object ?? {};
    const { elements } = ConfigBrowserService.getConfigPieceById(given.parent)?.object ?? {};
    expect((elements as StoredPiece[]).at(-1)?.object.id).toBe(id);
  });

  it('adds no question where none can be asked', () => {
    const screen = TestBed.createComponent(PageFormComponent);
    screen.detectChanges();
    focus('a');
    press(screen, 'Question');
    // Nothing was added to the page, and the single notice tells the designer that the press had
    // no effect.
    expect(idsOnPage()).toEqual(['a', 'grid', 'form']);
    expect(designer.notices).toHaveLength(1);
  });

  it('that becomes a drag turns from trying the page out to editing it', () => {
    const screen = TestBed.createComponent(PageFormComponent);
    screen.detectChanges();
    const parameters = TestBed.inject(ConfigParametersService);
    parameters.setSimulator();
    const entry = (screen.nativeElement as HTMLElement).querySelector('.palette button');
    // A plain Event has no dataTransfer, so the handler is tested here for the change of mode and
    // not for what is dragged.
    entry?.dispatchEvent(new Event('dragstart'));
    expect(parameters.isConfig()).toBe(true);
  });
});

it('deletes the element in hand when the designer is sure', async () => {
  const screen = TestBed.createComponent(ElementConfigFormComponent);
  focus('b');
  await screen.whenStable();
  screen.detectChanges();
  // The answer to the question has to be set before the press, because the element is expected to
  // be gone or kept right after it.
  designer.agrees = false;
  press(screen, 'Supprimer');
  expect(idsOnPage()).toEqual(['a', 'b']);
  designer.agrees = true;
  press(screen, 'Supprimer');
  expect(idsOnPage()).toEqual(['a']);
  // The deleted element must not stay in hand, where further edits would go to a piece that is no
  // longer on the page.
  expect(StaticOnlineConfig.focusedElement.value).toEqual({});
});

it('takes back what was typed into the settings of the page', () => {
  const screen = TestBed.createComponent(PageFormComponent);
  // Sets the field from outside, past its access modifier, instead of clicking the settings open.
  Object.assign(screen.componentInstance, { areSettingsOpen: true });
  const pieces = TestBed.inject(OpenPiecesService);
  const home = ConfigBrowserService.getConfigPieceById('page-home') as StoredPiece;
  // The text is written to the open piece and not to the stored page, so there is something to
  // take back.
  pieces.open(home).write('text', 'typed');
  screen.detectChanges();
  press(screen, 'Annuler');
  expect(pieces.changed).toEqual([]);
  expect((screen.nativeElement as HTMLElement).textContent).not.toContain('pas encore enregistré');
});

it('shows the element in hand with what a save of the page brought to it', async () => {
  const origin = storedPiece('Panel', 'origin', { text: 'Old', inheritData: { isOrigin: true } });
  // The follower takes its data from the origin, so a new text of the origin has to reach it too.
  const follower = applyOrigin(storedPiece('Panel', 'follower'), origin);
  useConfiguration([storedPage('home', { elements: [origin, follower] })]);
  const screen = TestBed.createComponent(ElementConfigFormComponent);
  focus('follower');
  // Asked for anew each time, because a save may put another piece in hand. The cast gets past the
  // access modifier of the field.
  const inHand = () => (screen.componentInstance as unknown as { piece: OpenPiece }).piece;
  inHand().write('colour', 'typed');
  // Changed on a clone, so that the new text can reach the stored tree through updatePage and no
  // other way.
  const pageRaw = structuredClone(ConfigBrowserService.getPage('home') as StoredPage);
  Object.assign(pageRaw.object.elements?.[0].object as object, { text: 'New' });
  TestBed.inject(OnlineConfigManagerService).updatePage('home', pageRaw);
  // The text arrives through the origin, while the colour that was typed into the follower and not
  // saved has to survive the save of the page.
  expect([inHand().read('text'), inHand().read('colour')]).toEqual(['New', 'typed']);
});

it('copies an element with what was typed, and with what it has got since', async () => {
  const screen = TestBed.createComponent(ElementConfigFormComponent);
  const stored = ConfigBrowserService.getConfigPieceById('a') as StoredPiece;
  // The typed text exists in the open piece only, and the child added below in the stored one
  // only. The copy has to bring both together.
  TestBed.inject(OpenPiecesService).open(stored).write('text', 'typed');
  focus('a');
  stored.object['elements'] = [storedPiece('Panel', 'dropped')];
  await screen.whenStable();
  screen.detectChanges();
  press(screen, 'Copier');
  // Read from the store under the key where the clipboard keeps the copied element.
  const copy = TestBed.inject(AccessStoreService).getData('copyPasteElement', 'static', true);
  expect(copy).toMatchObject({
    object: { text: 'typed', elements: [{ object: { id: 'dropped' } }] },
  });
});

it('lists branches and commits, and refuses a branch that exists', () => {
  const screen = TestBed.createComponent(GitComponent);
  const answer = (address: string, content: object) =>
    designer.http.expectOne(`${SERVER}/git/1234/${address}`).flush(content);
  // Both requests are out as soon as the component is created, before its first render.
  answer('get-all-branches', { branches: ['master', 'dev'] });
  answer('get-last-commits/dev', [{ commitId: 'c1', message: 'First', notes: '' }]);
  screen.detectChanges();
  expect((screen.nativeElement as HTMLElement).querySelector('tbody')?.textContent).toContain(
    'First',
  );
  // The spaces check that the name is trimmed before it is compared with the branches that exist.
  Object.assign(screen.componentInstance, { newBranch: ' dev ' });
  screen.changeDetectorRef.markForCheck();
  (screen.nativeElement as HTMLElement).querySelector('form')?.dispatchEvent(new Event('submit'));
  expect(designer.notices).toEqual(['Branche déjà existante']);
  // Fails if any request is still open, which proves that no new branch was asked for.
  designer.http.verify();
});

it('asks before a new branch loads the project again, which would drop what is typed', () => {
  const screen = TestBed.createComponent(GitComponent);
  // Leaves an unsaved change behind, without which there would be nothing to ask about.
  TestBed.inject(OpenPiecesService)
    .open(ConfigBrowserService.getConfigPieceById('a') as StoredPiece)
    .write('text', 'typed');
  designer.http
    .expectOne(`${SERVER}/git/1234/get-all-branches`)
    .flush({ branches: ['master', 'dev'] });
  screen.detectChanges();
  // Fills in the name for each attempt, so the second does not depend on what the first left in
  // the field.
  const create = () => {
    Object.assign(screen.componentInstance, { newBranch: 'next' });
    (screen.nativeElement as HTMLElement).querySelector('form')?.dispatchEvent(new Event('submit'));
  };
  designer.agrees = false;
  create();
  // With the answer "no" the request must not be sent at all, as a new branch would load the
  // project again and lose the typed text.
  designer.http.expectNone(`${SERVER}/git/1234/create-branch/next`);
  designer.agrees = true;
  create();
  designer.http.expectOne(`${SERVER}/git/1234/create-branch/next`);
});

it('lets nobody act on the versions of a project before the next load knows which one it is', () => {
  TestBed.inject(ConnectionService).isConnected = true;
  const screen = TestBed.createComponent(OnlineConfigFormComponent);
  const isInert = () => {
    // The project code is a plain property whose change triggers no rendering, so the view is
    // marked and rendered at each look.
    screen.changeDetectorRef.markForCheck();
    screen.detectChanges();
    return (screen.nativeElement as HTMLElement).querySelector('app-versions-tab[inert]') !== null;
  };
  expect(isInert()).toBe(false);
  // A load begins and the old configuration is emptied, so for a while no project code is known.
  StaticConfig.configLoading.next('started');
  StaticConfig.emptyConfigs();
  expect(isInert()).toBe(true);
  // Knowing the code is enough to unlock the tab: no further loading state has been emitted by
  // then.
  StaticConfig.config.code = '1234';
  expect(isInert()).toBe(false);
});
