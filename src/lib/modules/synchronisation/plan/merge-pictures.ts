import { getOwnFile } from './file-names';
import type { MixedEntry } from './file-names';

/** Answers the same for the entries of both sides that are one picture. */
export type NamePicture = (entry: MixedEntry) => string;

export interface MergedPictures {
  entries: MixedEntry[];
  /** Whether some were added or removed here. */
  isAhead: boolean;
  /** Whether some are not on this device. They stand there as the back end names them. */
  isIncomplete: boolean;
}

/** The pictures of the back end, without those that were removed here and with those that were added here. */
export function mergePictures(
  [before, here, there]: readonly MixedEntry[][],
  getName: NamePicture,
): MergedPictures {
  const namesBefore = new Set(before.map(getName));
  const namesThere = new Set(there.map(getName));
  const entriesHere = new Map(here.map((entry) => [getName(entry), entry]));
  const remaining = there.filter((entry) => {
    const name = getName(entry);
    return entriesHere.has(name) || !namesBefore.has(name);
  });
  const added = here.filter((entry) => {
    const name = getName(entry);
    return !namesBefore.has(name) && !namesThere.has(name);
  });
  const kept = remaining.map((entry) => entriesHere.get(getName(entry)) ?? entry);
  return {
    entries: [...kept, ...added],
    isAhead: added.length > 0 || remaining.length < there.length,
    isIncomplete: kept.some((entry) => !getOwnFile(entry)),
  };
}
