import { contentOf, partsOf, withPart } from './commit-parts';
import type { CommitPart } from './commit-parts';
import type { PendingCommit } from './pending-commit';

/**
 * What stays pending once some commits are on their branch, as the given commit of it. Each commit holds
 * whole parts, so an earlier one takes over what was pushed: it would undo that at the next load.
 */
export function afterPush(
  pending: readonly PendingCommit[],
  pushedIds: readonly string[],
  commitId: string,
): PendingCommit[] {
  const pushed = pending.filter(({ id }) => pushedIds.includes(id));
  return pending
    .filter((commit) => !pushed.includes(commit))
    .map((commit) => {
      const stays = structuredClone(commit);
      for (const part of partsOf(commit.impactedConfig)) {
        const newest = pushed.findLast((each) => hasPart(each, part));
        if (newest) {
          stays.bases[part] = commitId;
        }
        if (newest && pending.indexOf(newest) > pending.indexOf(commit)) {
          const content = contentOf(newest.impactedConfig, part);
          stays.impactedConfig = withPart(stays.impactedConfig, part, content);
        }
      }
      return stays;
    });
}

/** What stays pending once the designer dropped a commit. Later ones that change the same began where it did. */
export function afterRemoval(
  pending: readonly PendingCommit[],
  removedId: string,
): PendingCommit[] {
  const index = pending.findIndex(({ id }) => id === removedId);
  const removed = pending[index];
  const stays = structuredClone(pending.toSpliced(index, 1));
  for (const part of removed ? partsOf(removed.impactedConfig) : []) {
    const isFirst = !pending.slice(0, index).some((commit) => hasPart(commit, part));
    const next = stays.slice(index).find((commit) => hasPart(commit, part));
    if (isFirst && next) {
      next.bases[part] = removed.bases[part];
    }
  }
  return stays;
}

function hasPart({ impactedConfig }: PendingCommit, part: CommitPart): boolean {
  return partsOf(impactedConfig).includes(part);
}
