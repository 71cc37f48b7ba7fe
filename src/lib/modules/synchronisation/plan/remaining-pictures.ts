import type { LocalFile } from '#lib/storage/files/media-value';
import { getPath } from './file-names';
import type { MediaParts } from './media-files';
import type { FetchedThumbnail } from './sync-plan';

/** In place of the name of a picture that this device has sent, until the back end shows what it calls it. */
export const TAKEN_HERE = '';

/**
 * What the back end calls the picture of each entry that has only its thumbnail here, if one was removed.
 * Answers none when the back end has a picture that the user may never have seen: that must stay.
 */
export function findRemainingPictures(
  entries: readonly MediaParts<LocalFile | string>[],
  webEntries: readonly MediaParts<string>[],
  thumbnails: readonly FetchedThumbnail[],
): (string | undefined)[] {
  const webPictures = new Map(webEntries.map((entry) => [getPath(entry?.picture), entry?.picture]));
  const seen = new Map(thumbnails.map(({ fileName, picture }) => [fileName, getPath(picture)]));
  const seenPaths = new Set(seen.values());
  const unseen = [...webPictures.keys()].filter((path) => !path || !seenPaths.has(path));
  const taken = thumbnails.filter(({ picture }) => picture === TAKEN_HERE);

  const pictures = entries.map((entry) =>
    entry?.picture ? undefined : webPictures.get(seen.get(getFileName(entry)) ?? ''),
  );
  const isComplete = entries.every((entry, index) => !!(pictures[index] ?? entry?.picture));
  const paths = entries.map((entry) => seen.get(getFileName(entry)));
  const takenHere = paths.filter((path) => path === TAKEN_HERE);
  const known = new Set(paths.filter((path) => path && webPictures.has(path)));
  const isAnyRemoved = known.size + takenHere.length < webPictures.size;
  return isComplete && isAnyRemoved && unseen.length === taken.length ? pictures : [];
}

function getFileName(entry: MediaParts<LocalFile | string>): string {
  const thumb = entry?.thumb;
  return typeof thumb === 'object' ? thumb.fileName : '';
}
