/*
 * Checks how edits that wait for their push are merged into one commit and how they are kept. The
 * merge works on plain objects, while the service for pending commits runs on an IndexedDB that
 * the first import puts in place. Commits outlive a single service there, so the tests clean up
 * after themselves.
 */
import 'fake-indexeddb/auto';
import { TestBed } from '@angular/core/testing';
import type { Commit } from '#lib/config-management/loading/settings/loading-settings';
import type { ImpactedConfig, StoredPage } from '#lib/documents/config-document';
import { platform } from '#platform';
import { useTestPlatform } from '../../../../../platform/testing/test-platform';
import { mergeCommits } from './merge-commits';
import type { PendingCommit } from './pending-commit';
import { PendingCommits } from './pending-commits';

useTestPlatform();

/**
 * A different id marks a later version of the page with the same route.
 */
const page = (route: string, id = route): StoredPage => ({
  class: 'PageBasic',
  object: { id, route },
});
const css = (name: string) => ({ [name]: { className: name, properties: {} } });
/**
 * The message repeats the id, so a list of messages shows which commits came out and in what
 * order.
 */
const commit = (id: string, impactedConfig: ImpactedConfig, base = 'old'): PendingCommit => ({
  id,
  branchName: 'dev',
  repository: 'r',
  impactedConfig,
  message: id,
  bases: { css: base, 'page a': base },
});

describe('merged commits', () => {
  // In the first case the new page a takes the place of the old one, which gives a, b, c. In the
  // last, page a goes and the deleted routes of both commits add up to c and a.
  it.each<{ name: string; changes: ImpactedConfig[]; merged: ImpactedConfig }>([
    {
      name: 'hold the later of two parts, and pages where they came first',
      changes: [
        { pages: [page('a'), page('b')], css: css('x') },
        { pages: [page('c'), page('a', 'new')] },
      ],
      merged: { pages: [page('a', 'new'), page('b'), page('c')], css: css('x') },
    },
    {
      name: 'always have pages',
      changes: [{ css: css('x') }],
      merged: { pages: [], css: css('x') },
    },
    {
      name: 'lose pages that were deleted later',
      changes: [{ pages: [page('a')], deletedRoutes: ['c'] }, { deletedRoutes: ['a'] }],
      merged: { pages: [], deletedRoutes: ['c', 'a'] },
    },
  ])('$name', ({ changes, merged }) => {
    const commits = changes.map((change, index) => commit(String(index), change));
    // The ids '0' and '1' become '0+1'. The bases of the single commits don't pass into the merged
    // one.
    expect(mergeCommits(commits, 'note')).toEqual({
      id: commits.map(({ id }) => id).join('+'),
      branchName: 'dev',
      repository: 'r',
      message: 'note',
      impactedConfig: merged,
    });
  });

  it('are at least one', () => {
    expect(() => mergeCommits([], '')).toThrow('merge reguire at least one commit');
  });
});

describe('pending commits', () => {
  let pending: PendingCommits;
  // `pending` is read at each call, so this also works after a test has put another service there.
  const messages = async (branch = 'dev') =>
    (await pending.getCommits('project', branch)).map(({ message }) => message);

  beforeEach(() => {
    pending = TestBed.inject(PendingCommits);
  });
  // The ids are read from the store, so this also clears commits that came from the settings.
  afterEach(async () => {
    const ids = (await pending.getCommits('project', 'dev')).map(({ id }) => id);
    await pending.settleCommits('project', 'dev', ids, 'dropped');
  });

  // The three commits differ in nothing but their id. Settling '2' has to leave '1' and '3', which
  // shows that commits are told apart by id and not by content.
  it('stay in their order, and go one by one even when they are equal', async () => {
    for (const id of ['1', '2', '3']) {
      await pending.addCommit('project', 'dev', { ...commit(id, { css: css('x') }), message: 'm' });
    }
    // This one must not count for branch dev, and settling there must not touch it.
    await pending.addCommit('project', 'other', commit('4', {}));
    await pending.settleCommits('project', 'dev', ['2'], 'dropped');
    expect((await pending.getCommits('project', 'dev')).map(({ id }) => id)).toEqual(['1', '3']);
    expect(await pending.countCommits('project', 'dev')).toBe(2);
    expect(await messages('other')).toEqual(['4']);
  });

  it('come from the settings, where older ones lie', async () => {
    // Such a commit has no id, and the same object stands in the list twice; both entries have to
    // come out.
    const older: Commit = { branchName: 'dev', message: 'older', impactedConfig: {} };
    const notPushedCommits = { project: { notPushedCommits: { dev: [older, older] } } };
    platform.settings.set('localStorageGit', JSON.stringify({ notPushedCommits }));
    expect(await messages()).toEqual(['older', 'older']);
    // A new injector creates a new service, which finds the settings and the database as the first
    // one left them. Two messages again mean that the older commits were neither lost nor taken
    // over twice.
    TestBed.resetTestingModule();
    pending = TestBed.inject(PendingCommits);
    expect(await messages()).toEqual(['older', 'older']);
  });
});
