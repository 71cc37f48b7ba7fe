import type { ProjectConfiguration } from '#lib/documents/config-document';
import { contentOf, partsOf } from './commit-parts';
import type { CommitPart } from './commit-parts';
import type { PendingCommit } from './pending-commit';

/**
 * The parts that somebody else changed on the branch since the edits of them began: pushing the chosen
 * commits would undo that. Reads the configurations that the edits began from.
 */
export async function findConflicts(
  pending: readonly PendingCommit[],
  chosenIds: readonly string[],
  newestId: string,
  read: (commitId: string) => Promise<ProjectConfiguration>,
): Promise<CommitPart[]> {
  const chosen = pending.filter(({ id }) => chosenIds.includes(id));
  const conflicts: CommitPart[] = [];
  for (const part of new Set(chosen.flatMap(({ impactedConfig }) => partsOf(impactedConfig)))) {
    const hasPart = ({ impactedConfig }: PendingCommit) => partsOf(impactedConfig).includes(part);
    // A later commit holds what the first one changed.
    const base = pending.find(hasPart)?.bases[part];
    if (!base || base === newestId) {
      continue;
    }
    const after = chosen.findLast(hasPart)?.impactedConfig ?? {};
    const contents = [await read(base), await read(newestId), after].map((configuration) =>
      JSON.stringify(contentOf(configuration, part)),
    );
    if (contents[1] !== contents[0] && contents[1] !== contents[2]) {
      conflicts.push(part);
    }
  }
  return conflicts;
}
