let latest = 0;

/** The current time in milliseconds, or a little later: no two file names ever hold the same one. */
export function nextFileTime(): number {
  latest = Math.max(Date.now(), latest + 1);
  return latest;
}
