/*
 * Checks how a commit changes a configuration. Pages are matched by route, while their ids tell
 * the expectations which of several pages with one route is left. The shared base holds route b
 * twice, so each case also shows what happens to duplicates.
 */
import type {
  ImpactedConfig,
  ProjectConfiguration,
  StoredPage,
} from '#lib/documents/config-document';
import { applyCommit } from './apply-commit';

const page = (route: string, id = route): StoredPage => ({
  class: 'PageBasic',
  object: { id, route },
});

const configuration: ProjectConfiguration = {
  css: {},
  globalConfig: { class: 'ProjectGlobalConfig', object: { launchPage: 'a' } },
  pages: [page('a'), page('b'), page('b', 'second b'), page('c')],
  assets: [{ name: 'logo', assetName: 'logo.png' }],
  translations: { en: { hello: 'Hello' } },
  tests: null,
};

// In the base the first b has index 1, and only that one is replaced. The new pages e, d, e take
// index 4, then 5, and the last e overwrites index 4.
it.each<{ name: string; commit: ImpactedConfig; pages: string[] }>([
  {
    name: 'replaces a page in its place',
    commit: { pages: [page('b', 'new b')] },
    pages: ['a', 'new b', 'second b', 'c'],
  },
  {
    name: 'appends new pages',
    commit: { pages: [page('e'), page('d'), page('e', 'last e')] },
    pages: ['a', 'b', 'second b', 'c', 'last e', 'd'],
  },
  { name: 'removes deleted pages', commit: { deletedRoutes: ['b', 'gone'] }, pages: ['a', 'c'] },
  {
    name: 'removes a page before the new one of its route comes',
    commit: { deletedRoutes: ['a'], pages: [page('a', 'new a')] },
    pages: ['b', 'second b', 'c', 'new a'],
  },
])('$name', ({ commit, pages }) => {
  const before = structuredClone(configuration);
  const changed = applyCommit(configuration, commit);
  expect(changed.pages.map(({ object }) => object.id)).toEqual(pages);
  // Applying a commit a second time must add or lose no page; this comparison ignores the order.
  expect(
    applyCommit(changed, commit)
      .pages.map(({ object }) => object.id)
      .sort(),
  ).toEqual(pages.sort());
  expect(configuration).toEqual(before);
});

it('replaces the parts that a commit holds, empty ones too, in their place', () => {
  // Undefined and null count as parts that the commit does not hold, whereas an empty object or
  // list replaces the old one.
  const commit = { translations: {}, assets: [], css: undefined, tests: null };
  const changed = applyCommit(configuration, commit as unknown as ImpactedConfig);
  // Comparing the JSON texts covers the order of the keys too, which toEqual would ignore.
  expect(JSON.stringify(changed)).toBe(
    JSON.stringify({ ...configuration, assets: [], translations: {} }),
  );
});

it('fills an empty document', () => {
  const changed = applyCommit({} as ProjectConfiguration, { css: {}, pages: [page('a')] });
  expect(changed).toEqual({ css: {}, pages: [page('a')] });
});
