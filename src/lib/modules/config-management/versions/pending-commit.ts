import type { Commit } from '#lib/config-management/settings/loading-settings';
import type { CommitPart } from './commit-parts';

/** An edit that is not pushed yet, with what only this browser knows of it. */
export interface PendingCommit extends Commit {
  id: string;
  /** For each part that it changes, the commit of the branch whose content the edit began from. */
  bases: Partial<Record<CommitPart, string>>;
}
