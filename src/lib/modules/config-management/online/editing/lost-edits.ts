import { isStoredPiece } from '#lib/config-management/online/tree/pieces';
import type { PendingCommit } from '#lib/config-management/online/versions/pending-commit';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import { nameOf } from './merge-changes';
import type { Parts } from './piece-places';

/** What a push made of a branch. */
export interface BranchChange {
  before: ProjectConfiguration;
  after: ProjectConfiguration;
  edits: readonly PendingCommit[];
}

/**
 * The edits of which a branch holds nothing any more, but what was there before. What somebody has changed
 * since is not lost, nor what a later push took back.
 */
export function findLostEdits(
  branch: ProjectConfiguration,
  changes: readonly BranchChange[],
): PendingCommit[] {
  const now = valuesOf(branch);
  const restored = new Map(now);
  for (const { before, after } of changes) {
    const [older, newer] = [valuesOf(before), valuesOf(after)];
    for (const place of findDifferences(older, newer)) {
      if (restored.get(place) === older.get(place)) {
        restored.set(place, newer.get(place));
      }
    }
  }
  const lost = new Set(findDifferences(now, restored));
  return changes
    .flatMap(({ edits }) => edits)
    .filter(({ before = {}, impactedConfig }) =>
      findDifferences(valuesOf(before), valuesOf(impactedConfig)).some((place) => lost.has(place)),
    );
}

type Values = ReadonlyMap<string, string | undefined>;

function findDifferences(one: Values, other: Values): string[] {
  return [...new Set([...one.keys(), ...other.keys()])].filter(
    (place) => one.get(place) !== other.get(place),
  );
}

/** All values by their places. A piece is a place of its own, wherever it stands. */
function valuesOf(parts: Parts): Values {
  const values = new Map<string, string>();
  const add = (value: unknown, place: string, holder = '') => {
    if (isStoredPiece(value) && value.object.id) {
      const { id, ...own } = value.object;
      values.set(`${id} parent`, holder);
      // It changes with each neighbour.
      delete own.order;
      Object.entries(own).forEach(([name, inner]) => add(inner, `${id} ${name}`, id));
    } else if (Array.isArray(value)) {
      value.forEach((entry) => add(entry, `${place} ${nameOf(entry)}`, holder));
    } else if (typeof value === 'object' && value !== null) {
      Object.entries(value).forEach(([name, inner]) => add(inner, `${place} ${name}`, holder));
    } else if (value !== undefined && value !== null && value !== '') {
      values.set(place, String(value));
    }
  };
  add(parts, '');
  return values;
}
