/*
 * Searches a small tree of two pages and a global action list, rebuilt before each test because
 * some tests change it. The first tests pin down the order, keys and paths that a search reports;
 * the later ones cover the lookups built on it, by id, by page and by inheritance origin.
 */
import type { StoredPage, StoredPiece } from '#lib/documents/config-document';
import { ConfigBrowserService } from './config-browser.service';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from './testing/test-configuration';

let pages: StoredPage[];
let globalActions: StoredPiece;

beforeEach(() => {
  registerTestKinds();
  const actions = storedPiece('ActionList', 'actions', {
    actions: [storedPiece('Panel', 'action')],
  });
  const inner = storedPiece('Panel', 'inner', { actionList: actions });
  // The null is passed over but keeps its index, so outer is reported under key 1.
  pages = [
    storedPage('home', {
      elements: [null, storedPiece('Panel', 'outer', { elements: [inner] })],
    }),
    storedPage('list', { elements: [storedPiece('Panel', 'row')] }),
  ];
  globalActions = storedPiece('ActionList', 'global', {
    actions: [storedPiece('Panel', 'global-action')],
  });
  useConfiguration(pages, globalActions);
});

const idsOf = (pieces: StoredPiece[]) => pieces.map((piece) => piece.object.id);

describe('a search', () => {
  it('visits each piece before those below it and tells where it stands', () => {
    const visits: unknown[] = [];
    const found: StoredPiece[] = [];
    ConfigBrowserService.recursiveFindElements(
      pages,
      undefined,
      found,
      () => true,
      (piece, holder, key, path, parent, parentProperty) => {
        expect(ConfigBrowserService.getSubObjetWithPath(pages, path)).toBe(piece);
        // The piece actions stands alone in its property: it has no key, and its holder is a list
        // of one made by the search, hence index 0.
        expect(holder[Number(key ?? 0)]).toBe(piece);
        visits.push([piece.object.id, key, parent?.object.id, parentProperty]);
      },
    );
    expect(visits).toEqual([
      ['page-home', '0', undefined, undefined],
      ['outer', '1', 'page-home', 'elements'],
      ['inner', '0', 'outer', 'elements'],
      ['actions', undefined, 'inner', 'actionList'],
      ['action', '0', 'actions', 'actions'],
      ['page-list', '1', undefined, undefined],
      ['row', '0', 'page-list', 'elements'],
    ]);
    expect(idsOf(found)).toEqual(visits.map((visit) => (visit as unknown[])[0]));
  });

  it('follows the children that the callback put there', () => {
    const found: StoredPiece[] = [];
    const isPanel = (piece: StoredPiece) => piece.class === 'Panel';
    // Pages do not match here but are still searched below. Children are read after the callback,
    // so new is found and inner, which it replaced, is not.
    ConfigBrowserService.recursiveFindElements(pages, undefined, found, isPanel, (piece) => {
      if (piece.object.id === 'outer') {
        piece.object.elements = [storedPiece('Panel', 'new')];
      }
    });
    expect(idsOf(found)).toEqual(['outer', 'new', 'row']);
  });

  it('ends at the first match, also below an unregistered kind', () => {
    pages[1].object.elements = [storedPiece('Unheard', 'x')];
    expect(ConfigBrowserService.getConfigPieceById('action')?.class).toBe('Panel');
    // The global action list comes after the pages, so this search meets Unheard on the second
    // page and throws; action lies on the first page and is found before that.
    expect(() => ConfigBrowserService.getConfigPieceById('global-action')).toThrow(
      'config name Unheard is not knowned',
    );
  });
});

// The expected values are functions because pages is filled in beforeEach, after this table is
// built.
it.each([
  ['action', () => pages[0]],
  ['page-list', () => pages[1]],
  ['global-action', () => 'globalConfig'],
  ['nobody', () => undefined],
])('finds the page that holds %s', (id, expected) => {
  expect(ConfigBrowserService.getPageFromConfigPiece(id)).toBe(expected());
});

it('looks for a piece on one page only', () => {
  expect(ConfigBrowserService.getConfigPieceByIdAndPage('row', 'list')?.object.id).toBe('row');
  expect(ConfigBrowserService.getConfigPieceByIdAndPage('row', 'home')).toBeUndefined();
  expect(() => ConfigBrowserService.getConfigPieceByIdAndPage('row', 'gone')).toThrow(
    'Page gone not found',
  );
  // A found index is text, as it stands in paths; an unknown route gives the number -1.
  expect(ConfigBrowserService.getPageIndex(pages, 'list')).toBe('1');
  expect(ConfigBrowserService.getPageIndex(pages, 'gone')).toBe(-1);
});

it('gives the origins alone unless all children are asked for', () => {
  const [outer] = (pages[0].object.elements ?? []).slice(1);
  outer.object.inheritData = { isOrigin: true };
  // The search starts at the piece itself, so outer is in its own result; the pieces below it are
  // no origins and are left out.
  expect(ConfigBrowserService.getElementChildren(outer)).toEqual([outer]);
});
