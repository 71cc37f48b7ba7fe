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
  const remaining = leaveOut(there, leaveOut(before, here, getName), getName);
  const added = leaveOut(
    leaveOut(here, before, getName),
    leaveOut(there, before, getName),
    getName,
  );
  const kept = takeOwn(remaining, here, getName);
  return {
    entries: [...kept, ...added],
    isAhead: added.length > 0 || remaining.length < there.length,
    isIncomplete: kept.some((entry) => !getOwnFile(entry)),
  };
}

/** Each entry as this device has it, if it has. */
export function takeOwn(
  entries: readonly MixedEntry[],
  here: readonly MixedEntry[],
  getName: NamePicture,
): MixedEntry[] {
  const own = [...here];
  return entries.map((entry) => {
    const index = own.findIndex((each) => getName(each) === getName(entry));
    return index < 0 ? entry : own.splice(index, 1)[0];
  });
}

/** The entries that the others lack. One picture may stand twice in a list: each of the others counts once. */
function leaveOut(
  entries: readonly MixedEntry[],
  others: readonly MixedEntry[],
  getName: NamePicture,
): MixedEntry[] {
  const names = others.map(getName);
  return entries.filter((entry) => {
    const index = names.indexOf(getName(entry));
    names.splice(index, index < 0 ? 0 : 1);
    return index < 0;
  });
}
