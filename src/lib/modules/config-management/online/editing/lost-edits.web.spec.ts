/*
 * Plays pushes through with tiny branches and asks which of their edits a branch has lost. Each
 * case builds versions of a branch, `push` turns the steps between them into edits that
 * `describeSent` has described, and `findLostEdits` compares those with what the branch holds now.
 * The order of the edits matters, as later ones are judged by what earlier ones left.
 */
import {
  registerTestKinds,
  storedPage,
  storedPiece,
} from '#lib/config-management/online/tree/testing/test-configuration';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';
import { describeSent, findLostEdits } from './lost-edits';

// The rows of the table, pushes included, are built earlier, while the file loads, so they can't
// rely on this.
beforeEach(registerTestKinds);

const panel = (id: string, text?: string) => storedPiece('Panel', id, { text });
const branchOf = (
  home: StoredPiece[],
  list: StoredPiece[] = [],
  fr = {},
): ProjectConfiguration => ({
  globalConfig: { class: 'ProjectGlobalConfig', object: {} },
  pages: [storedPage('home', { elements: home }), storedPage('list', { elements: list })],
  tests: null,
  translations: { fr },
  css: {},
  assets: [],
});

/** Pushed edits, one for each version after the first. */
function push(...versions: ProjectConfiguration[]): PendingCommit[] {
  const parts = versions.map(({ pages, translations }) => ({ pages, translations }));
  // Ids start at 1 in each call, so a case that joins two calls has to rename an edit to tell them
  // apart.
  const commits = parts.slice(1).map((impactedConfig, index) => {
    const id = `${index + 1}`;
    return { id, branchName: 'dev', bases: {}, before: parts[index], impactedConfig };
  });
  // Both edits of a push are measured against its last version, since that is what the branch
  // holds once it has arrived.
  const sent = describeSent({ commits, configuration: versions[versions.length - 1] });
  return commits.map((commit, index) => ({ ...commit, ...sent[index] }));
}

/**
 * From here to `newer` one value changes: the place `a text` goes from `old` to `new`.
 */
const older = branchOf([panel('a', 'old'), panel('b')]);
const newer = branchOf([panel('a', 'new'), panel('b')]);

// In the case with `newest`, both edits start from `old`, and the branch holds `new`. That is what
// the first edit left, so it counts as no change by somebody else, and the second edit is lost.
// With `theirs` the value is neither `old` nor `new`, so nothing is lost.
it.each([
  { name: 'is back as it was before', pushes: push(older, newer), now: older, lost: ['1'] },
  { name: 'is still there', pushes: push(older, newer), now: newer, lost: [] },
  {
    name: 'was changed by somebody since',
    pushes: push(older, newer),
    now: branchOf([panel('a', 'theirs')]),
    lost: [],
  },
  {
    name: 'was taken back by a later push',
    pushes: [...push(older, newer), ...push(newer, older)],
    now: older,
    lost: [],
  },
  {
    name: 'was replaced before an earlier one was pushed',
    pushes: [
      ...push(older, newer),
      ...push(older, branchOf([panel('a', 'newest')])).map((edit) => ({ ...edit, id: '2' })),
    ],
    now: newer,
    lost: ['2'],
  },
  {
    name: 'stands elsewhere by now',
    pushes: push(older, branchOf([panel('a', 'old')], [panel('b')])),
    now: branchOf([panel('a', 'old'), storedPiece('Panel', 'c', { elements: [panel('b')] })]),
    lost: [],
  },
  {
    name: 'moved something that is nowhere by now',
    pushes: push(older, branchOf([panel('a', 'old')], [panel('b')])),
    now: branchOf([panel('a', 'old')]),
    lost: ['1'],
  },
  {
    name: 'is one of two, and the other one is there',
    pushes: push(older, newer, branchOf([panel('a', 'new'), panel('b')], [], { hello: 'salut' })),
    now: branchOf([panel('a', 'old'), panel('b')], [], { hello: 'salut' }),
    lost: ['1'],
  },
])('a pushed edit that $name: $lost are lost', ({ pushes, now, lost }) => {
  expect(findLostEdits(now, pushes).map(({ id }) => id)).toEqual(lost);
});
