import type { ConfigVersion } from '#lib/documents/config-document';
import type { CommitPart } from './commit-parts';

const pushedParts = new WeakMap<ConfigVersion, Map<CommitPart, string>>();

/** The commit of the branch that holds a part as it was loaded, or as it was pushed since. */
export function baseOf(version: ConfigVersion, part: CommitPart): string {
  return pushedParts.get(version)?.get(part) ?? version.configCommitId;
}

export function noteBases(version: ConfigVersion, parts: CommitPart[], commitId: string): void {
  const bases = pushedParts.get(version) ?? new Map<CommitPart, string>();
  parts.forEach((part) => bases.set(part, commitId));
  pushedParts.set(version, bases);
}
