import { getPath, getWebName } from './file-names';
import type { MixedEntry } from './file-names';
import type { MediaParts } from './media-files';
import type { FetchedThumbnail } from './sync-plan';

/** In place of the name of a picture that this device has sent, until the back end shows what it calls it. */
export const TAKEN_HERE = '';

/**
 * What the back end calls the picture of each entry that lacks its picture here, if one was removed.
 * Answers none when the back end has a picture that the user may never have seen: that must stay. Those that
 * the document had before it changed were seen, though they may never have come.
 */
export function findRemainingPictures(
  entries: readonly MixedEntry[],
  webEntries: readonly MediaParts<string>[],
  thumbnails: readonly FetchedThumbnail[],
  before: readonly MixedEntry[] = [],
): (string | undefined)[] {
  const webPictures = new Map(webEntries.map((entry) => [getPath(entry?.picture), entry?.picture]));
  const noted = new Map(thumbnails.map(({ fileName, picture }) => [fileName, getPath(picture)]));
  const paths = entries.map((entry) =>
    typeof entry?.picture === 'string' ? getPath(entry.picture) : noted.get(getFileName(entry)),
  );
  const pathsBefore = before.map((entry) => getPath(getWebName(entry)));
  const seen = new Set([...noted.values(), ...paths, ...pathsBefore]);
  const unseen = [...webPictures.keys()].filter((path) => !path || !seen.has(path));
  const taken = thumbnails.filter(({ picture }) => picture === TAKEN_HERE);

  const pictures = entries.map((entry, index) =>
    typeof entry?.picture === 'object' ? undefined : webPictures.get(paths[index] ?? ''),
  );
  const isComplete = entries.every((entry, index) => !!(pictures[index] ?? entry?.picture));
  const takenHere = paths.filter((path) => path === TAKEN_HERE);
  const known = paths.filter((path) => path && webPictures.has(path));
  const isAnyRemoved = known.length + takenHere.length < webEntries.length;
  return isComplete && isAnyRemoved && unseen.length === taken.length ? pictures : [];
}

function getFileName(entry: MixedEntry): string {
  const thumb = entry?.thumb;
  return typeof thumb === 'object' ? thumb.fileName : '';
}
