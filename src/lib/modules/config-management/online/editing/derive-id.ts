const [ODD, OTHER_ODD] = [2654435761, 1597334677];

/**
 * An id for a piece of that registry name, the same each time it is made from the same texts: an edit that
 * is made again gives its pieces the ids by which later edits know them.
 */
export function deriveId(pieceName: string, ...sources: (string | number | undefined)[]): string {
  let [high, low] = [1, 2];
  for (const character of JSON.stringify([pieceName, ...sources])) {
    const code = character.codePointAt(0) as number;
    high = Math.imul(high ^ code, ODD);
    low = Math.imul(low ^ code, OTHER_ODD) ^ (high >>> 15);
  }
  const number = (high >>> 0) * 2 ** 21 + (low >>> 11);
  return `${pieceName}-${number.toString(36).padStart(8, '0').slice(-8)}`;
}
