/** A configured length as style sheets write it: a bare number counts pixels. */
export function toLength(size: string | null): string | null {
  return size && Number.isFinite(Number(size)) ? `${size}px` : size || null;
}

/**
 * Configured grid sizes such as "*,4*,50" as style sheets write them. "*" is one share of the free
 * space; where a grid grows with its content there is none, and the track does likewise.
 */
export function toGridTracks(sizes: string, hasFreeSpace = true): string {
  return sizes
    .split(',')
    .map((size) => toGridTrack(size.trim(), hasFreeSpace))
    .join(' ');
}

function toGridTrack(size: string, hasFreeSpace: boolean): string {
  if (size.endsWith('*') && hasFreeSpace) {
    return `minmax(0, ${size.slice(0, -1) || 1}fr)`;
  }
  return (!size.endsWith('*') && toLength(size)) || 'auto';
}
