/** How a back end does what each does in its own way. */
export interface Manners {
  /** Whether it is the one of this project, which merges what devices send and tells them what has crossed. */
  isOurs?: boolean;
  /** Says nothing of a field that is empty. */
  leavesOutEmpty?: boolean;
  /** Takes each picture for the one that stands at its place in the list. */
  readsPicturesByPlace?: boolean;
  /** Dates documents when they come in. */
  datesItself?: boolean;
  /** Keeps one digit after the point. */
  roundsNumbers?: boolean;
  /** Gets the column "remark" when devices have long been using it. */
  hasLateColumn?: boolean;
  /** Calls that column otherwise until then, so that it comes with what others have written. */
  hasNewName?: boolean;
  /** How long a request may take until it arrives, in milliseconds. */
  longestWayIn?: number;
  /** The answer for this table breaks off nearly each time. */
  cutTable?: 'customer' | 'visit';
}

export const MANNERS: Record<string, Manners> = {
  ours: { isOurs: true },
  plain: {},
  'leaves-out-empty': { leavesOutEmpty: true },
  'pictures-by-place': { readsPicturesByPlace: true },
  'dates-itself': { datesItself: true },
  slow: { longestWayIn: 40_000 },
  rounds: { roundsNumbers: true },
  'late-column': { hasLateColumn: true },
  'ours-late-column': { isOurs: true, hasLateColumn: true },
  'new-name': { hasLateColumn: true, hasNewName: true },
  'cut-table': { isOurs: true, cutTable: 'visit' },
};
