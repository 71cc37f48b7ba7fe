import { getMedia, getOwnFile, getPath, getWebName, isHeld } from './file-names';
import type { MixedEntry } from './file-names';
import type { MediaParts } from './media-files';
import type { FetchedThumbnail } from './sync-plan';

/** In place of the name of a picture that this device has sent, until the back end shows what it calls it. */
export const TAKEN_HERE = '';

/**
 * What the back end calls the picture or video of each entry that lacks it here, if one was removed.
 * Answers none when the back end has one that the user may never have seen: that must stay. Those that
 * the document had before it changed were seen, though they may never have come.
 */
export function findRemainingPictures(
  entries: readonly MixedEntry[],
  webEntries: readonly MediaParts<string>[],
  thumbnails: readonly FetchedThumbnail[],
  before: readonly MixedEntry[] = [],
): (string | undefined)[] {
  const webPictures = new Map(
    webEntries.map(getMedia).map((picture) => [getPath(picture), picture]),
  );
  const noted = new Map(thumbnails.map(({ fileName, picture }) => [fileName, getPath(picture)]));
  const paths = entries.map((entry) => {
    const picture = getMedia(entry);
    return typeof picture === 'string' ? getPath(picture) : noted.get(getOwnFile(entry) ?? '');
  });
  const pathsBefore = before.map((entry) => getPath(getWebName(entry)));
  const seen = new Set([...noted.values(), ...paths, ...pathsBefore]);
  const unseen = [...webPictures.keys()].filter((path) => !path || !seen.has(path));
  // Of those that it has fetched since, the device knows the names.
  const own = new Set([...entries, ...before].map(getOwnFile));
  const taken = thumbnails.filter(
    ({ fileName, picture }) => picture === TAKEN_HERE && own.has(fileName),
  );

  const pictures = entries.map((entry, index) =>
    isHeld(entry) ? undefined : webPictures.get(paths[index] ?? ''),
  );
  const isComplete = entries.every((entry, index) => !!(pictures[index] ?? getMedia(entry)));
  const takenHere = paths.filter((path) => path === TAKEN_HERE);
  const known = paths.filter((path) => path && webPictures.has(path));
  const isAnyRemoved = known.length + takenHere.length < webEntries.length;
  return isComplete && isAnyRemoved && unseen.length === taken.length ? pictures : [];
}
