import type { Commit } from '#lib/config-management/loading/settings/loading-settings';
import type { ImpactedConfig } from '#lib/documents/config-document';
import type { CommitPart } from './commit-parts';

/** An edit that is not pushed yet, with what only this browser knows of it. */
export interface PendingCommit extends Commit {
  id: string;
  /** For each part that it changes, the commit of the branch whose content the edit began from. */
  bases: Partial<Record<CommitPart, string>>;
  /** What was done, to do it again on another version. Edits that were recorded earlier lack it. */
  change?: { type: string };
  /** What the edit began from: the parts that it changes, as they were. */
  before?: ImpactedConfig;
  /** What became of an edit that is only kept to tell one's own values from those of others. */
  settled?: 'dropped' | 'pushed';
  /** What it changed on the branch, if its push arrived, and what may get lost there. */
  sent?: { push: string; changes: readonly ValueChange[] };
  /** When it was sent or settled last. The next check of the branch may still ask for it. */
  uncheckedSince?: number;
}

/** A place with its value as it was, and with that after the push. Nothing for a missing one. */
export type ValueChange = readonly [place: string, before?: string, after?: string];

/** What others get to see of it. */
export function toCommit(commit: PendingCommit): Commit {
  const { id, branchName, repository, impactedConfig, message } = commit;
  return { id, branchName, repository, impactedConfig, message };
}
