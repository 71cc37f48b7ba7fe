/*
 * Runs the consistency checks and the repairs on small configurations. Pieces are gathered from
 * the pages and then the global action list, and that order decides which of several equal ids is
 * kept. The checks report on the console as well as in their answer, so console.error is replaced
 * before each test and its messages are collected in a shared list. Repairs change the stored
 * pieces in place, which is why the tests look at the same configuration again afterwards.
 */
import type { InheritData } from '#lib/config-forms/definitions/inherit-utils';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredPiece } from '#lib/documents/config-document';
import { ConfigBrowserService } from './config-browser.service';
import {
  findDuplicateIds,
  findDuplicateRoutes,
  findOriginInconsistencies,
  findSyncConfigErrors,
} from './consistency-checks';
import { fixDuplications, fixNoInheritData, fixOriginInconsistencies } from './consistency-fixes';
import { collectPieces } from './pieces';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from './testing/test-configuration';

/**
 * What fixNoInheritData is expected to put where a piece has no inheritance record.
 */
const NOTHING = { origin: '', fields: {} };

let errors: string[];

beforeEach(() => {
  registerTestKinds();
  errors = [];
  // Keeps the message alone; the pieces logged as second argument are dropped, so the list can be
  // compared with plain texts.
  vi.spyOn(console, 'error').mockImplementation((text: string) => void errors.push(text));
  vi.spyOn(console, 'log').mockImplementation(() => undefined);
});
afterEach(() => vi.restoreAllMocks());

function usePanels(...panels: StoredPiece[]): void {
  useConfiguration([storedPage('home', { elements: panels })]);
}

function allPieces(): StoredPiece[] {
  return collectPieces(ConfigBrowserService.inheritPerimeter());
}

function panelsOf(route: string): StoredPiece[] {
  return ConfigBrowserService.getPage(route)?.object.elements ?? [];
}

describe('duplicated ids', () => {
  it('are reported once, and stay with the first piece that has them', () => {
    // The outer b is visited before the b inside it, so it is the one that keeps the id.
    const nested = storedPiece('Panel', 'b', { elements: [storedPiece('Panel', 'b')] });
    useConfiguration(
      [
        storedPage('home', { elements: [nested] }),
        storedPage('list', { elements: [storedPiece('Panel', 'a'), storedPiece('Panel', 'c')] }),
      ],
      storedPiece('ActionList', 'list', {
        actions: ['a', 'b'].map((id) => storedPiece('Panel', id)),
      }),
    );
    // The ids come in the order b, b, a, c, a, b, besides those of the pages and the action list.
    // The repeated b is met before the repeated a, but the answer is sorted, and the third b adds
    // nothing.
    expect(findDuplicateIds(allPieces())).toEqual(['a', 'b']);

    fixDuplications(StaticConfig.getWholeConfig());
    expect(findDuplicateIds(allPieces())).toEqual([]);
    expect(nested.object.id).toBe('b');
    // The pages come before the global action list, so a stays here and the a among the actions
    // gets a new id.
    expect(panelsOf('list').map((panel) => panel.object.id)).toEqual(['a', 'c']);
  });

  it('are not looked for while a piece has no id', () => {
    const panels = [undefined, 'a', 'a'].map((id) => storedPiece('Panel', id));
    usePanels(...panels);
    // The answer holds the piece without an id instead of ids. fixDuplications then finds no id
    // among the duplicates and changes nothing, so both a remain.
    expect(findDuplicateIds(allPieces())).toEqual([panels[0]]);
    fixDuplications(StaticConfig.getWholeConfig());
    expect(panels.map((panel) => panel.object.id)).toEqual([undefined, 'a', 'a']);
  });
});

it.each([
  { routes: ['b', 'a', 'b', 'a', 'b'], duplicates: ['a', 'b'] },
  { routes: ['a', undefined, undefined], duplicates: [undefined] },
  { routes: ['a', 'b'], duplicates: [] },
])('reports $duplicates among the routes $routes', ({ routes, duplicates }) => {
  const pages = routes.map((route) => storedPage(route as string));
  expect(findDuplicateRoutes(pages)).toEqual(duplicates);
});

describe('a synchronisation', () => {
  // Here the name lies in the object of a stored piece, while the plain records below carry it
  // directly; both must be read.
  const tables = (...names: string[]) => names.map((name) => storedPiece('Panel', name, { name }));

  it.each([
    { form: 'no tables', stored: undefined, hasErrors: false },
    { form: 'two tables', stored: tables('visit', 'site'), hasErrors: false },
    { form: 'a table twice', stored: tables('visit', 'site', 'visit'), hasErrors: true },
    { form: 'plain records', stored: [{ name: 'visit' }, { name: 'visit' }], hasErrors: true },
    { form: 'tables by name', stored: { visit: { name: 'visit' } }, hasErrors: false },
  ])('may have $form', ({ stored, hasErrors }) => {
    usePanels(storedPiece('Synchronization', 'sync', { tables: stored }));
    expect(findSyncConfigErrors(allPieces()).length > 0).toBe(hasErrors);
  });
});

describe('inheritance', () => {
  const panel = (id: string, inheritData?: InheritData) =>
    storedPiece('Panel', id, { inheritData });

  // Pages count as origins but are not reported as lost targets, so a page may follow an unknown
  // id. In the fourth case b does not exist either, yet one error is expected: the check ends once
  // it finds a piece that is origin and target.
  it.each<{ name: string; panels: StoredPiece[]; page?: InheritData; error?: string }>([
    {
      name: 'a target of an origin',
      panels: [panel('a', { isOrigin: true }), panel('b', { origin: 'a' })],
    },
    { name: 'a page that follows nobody known', panels: [], page: { origin: 'gone' } },
    {
      name: 'a target of a page',
      panels: [panel('b', { origin: 'page-home' })],
      page: { isOrigin: true },
    },
    {
      name: 'an origin that is a target too',
      panels: [panel('a', { isOrigin: true, origin: 'b' })],
      error: 'some object are origin and target',
    },
    {
      name: 'a target of a piece that is no origin',
      panels: [panel('a', NOTHING), panel('b', { origin: 'a' })],
      error: 'elements that inherit from an elt not defined as origin, or an unknow elt',
    },
  ])('with $name', ({ panels, page, error }) => {
    useConfiguration([storedPage('home', { elements: panels, inheritData: page })]);
    expect(findOriginInconsistencies(allPieces()).length > 0).toBe(!!error);
    expect(errors).toEqual(error ? [error] : []);
  });

  it('is repaired by marking what others follow as origins', () => {
    usePanels(
      panel('origin'),
      panel('target', { origin: 'origin' }),
      panel('narcissus', { origin: 'narcissus' }),
      panel('lost', { origin: 'gone' }),
    );
    fixOriginInconsistencies(StaticConfig.pagesRow);
    // No piece is an origin at first, so all three targets count as lost. The piece origin gets a
    // record and the mark; narcissus is marked through its own id before its link is cleared; lost
    // stays as it is, since no piece has the id gone.
    expect(panelsOf('home').map((each) => each.object.inheritData)).toEqual([
      { isOrigin: true },
      { origin: 'origin' },
      { origin: null, isOrigin: true },
      { origin: 'gone' },
    ]);
  });

  it('gets an empty record where it has none, pages apart', () => {
    usePanels(panel('a'), panel('b', { isOrigin: true }));
    fixNoInheritData(StaticConfig.pagesRow);
    // An existing record is left alone, even without origin and fields.
    expect(panelsOf('home').map((each) => each.object.inheritData)).toEqual([
      NOTHING,
      { isOrigin: true },
    ]);
    expect(StaticConfig.pagesRow[0].object.inheritData).toBeUndefined();
  });
});
