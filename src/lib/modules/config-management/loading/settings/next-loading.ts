/** What a load fetches in place of the default project. */
export type LoadTarget =
  | { type: 'specificCommit'; projectCode: string; commitId: string }
  | { type: 'prod'; projectCode: string; tag: string }
  | { type: 'config'; projectCode: string }
  | { type: 'live'; projectCode: string; liveCode: string };

/** How the next load runs. */
export interface NextLoading {
  /** Live polling starts after the load. */
  launchLive: boolean;
  /** The load reopens the page of the saved state. */
  restoreFromCurrentState: boolean;
  redirecTo: LoadTarget | null;
  /** The load goes on with the version in memory, which holds edits that nobody published. */
  keepsVersion?: boolean;
  /** The saved state's store, flows and database come back with the load. */
  restoreStateData?: boolean;
  /** But only for the user who left it, since the application has started anew. */
  asksForUser?: boolean;
}

const holder = globalThis as { nextLoading?: NextLoading };

/**
 * The record of the next load, if anybody asked for one. It belongs to the process: a restart of the
 * application builds every service again, and the phone's shell reads it too.
 */
export function readNextLoading(): NextLoading | undefined {
  return holder.nextLoading;
}

export function changeNextLoading(change: Partial<NextLoading>): void {
  holder.nextLoading ??= { launchLive: false, restoreFromCurrentState: false, redirecTo: null };
  Object.assign(holder.nextLoading, change);
}
