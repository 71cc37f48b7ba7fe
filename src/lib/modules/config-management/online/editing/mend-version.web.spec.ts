/*
 * Checks that a faulty branch comes out of `mendVersion` consistent, with its texts kept and the
 * same result on each run. The second test feeds an id from one run into the next, which works
 * only if ids are not random.
 */
import { findInconsistency } from '#lib/config-management/online/consistency-gate';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { InheritData, ProjectConfiguration, StoredPage } from '#lib/documents/config-document';
import { mendVersion } from './mend-version';

beforeEach(registerTestKinds);

const branchOf = (...pages: StoredPage[]): ProjectConfiguration => ({
  globalConfig: {
    class: 'ProjectGlobalConfig',
    object: { actionList: storedPiece('ActionList', 'actions') },
  },
  pages,
  tests: null,
  translations: {},
  css: {},
  assets: [],
});
/**
 * Without `inheritData` the panel neither follows another piece nor is an origin.
 */
const panel = (id: string, text: string, inheritData?: InheritData) =>
  storedPiece('Panel', id, { text, inheritData });

// In the last row `b` is an origin that follows `a`, while `c` follows `b`, so the chain has one
// link too many.
it.each([
  {
    fault: 'a page under two names',
    branch: branchOf(
      storedPage('home', { id: 'page', elements: [panel('a', 'one')] }),
      storedPage('start', { id: 'page', elements: [panel('a', 'other')] }),
    ),
  },
  {
    fault: 'a piece without its origin',
    branch: branchOf(storedPage('home', { elements: [panel('a', 'one', { origin: 'gone' })] })),
  },
  {
    fault: 'a piece that follows, and is followed',
    branch: branchOf(
      storedPage('home', {
        elements: [
          panel('a', 'one', { isOrigin: true }),
          panel('b', 'one', { isOrigin: true, origin: 'a' }),
          panel('c', 'one', { origin: 'b' }),
        ],
      }),
    ),
  },
])('a branch with $fault can be saved, and looks the same to everybody', ({ branch }) => {
  const texts = ({ pages }: ProjectConfiguration) =>
    pages.flatMap(({ object }) => object.elements?.map((piece) => piece.object['text']));
  // Without this, a row that has no fault would pass and prove nothing.
  expect(findInconsistency(branch)).not.toBeNull();
  const mended = mendVersion(branch);
  expect(findInconsistency(mended)).toBeNull();
  expect(texts(mended)).toEqual(texts(branch));
  // Two people who open the same branch must get equal ids, or what one saves would not fit the
  // other's copy.
  expect(mendVersion(structuredClone(branch))).toEqual(mended);
});

it('a piece goes on following one that gets its id only here', () => {
  // Both pages share the id `page` and both panels the id `a`, so one of each needs a new id.
  const pages = ['home', 'start'].map((route) =>
    storedPage(route, { id: 'page', elements: [panel('a', route, { isOrigin: true })] }),
  );
  const copy = mendVersion(branchOf(...pages)).pages[1].object.elements?.[0].object;
  // The follower names an id that the stored pages don't hold yet. Duplicates must therefore be
  // fixed before origins are checked, or the follower would be freed.
  const follower = panel('b', 'start', { origin: copy?.id, fields: { text: true } });
  const { pages: mended } = mendVersion(
    branchOf(...pages, storedPage('list', { elements: [follower] })),
  );
  expect(mended[1].object.elements?.[0].object).toEqual(copy);
  // Freeing it would have set `origin` to null and emptied `fields`.
  expect(mended[2].object.elements).toEqual([follower]);
});
