import type { LocalFile } from '#lib/storage/files/media-value';
import type { MediaParts } from './media-files';
import type { FetchedThumbnail } from './sync-plan';

/** In place of the name of a picture that this device has sent: only the back end knows that. */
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
  const takenHere = entries.filter((entry) => seen.get(getFileName(entry)) === TAKEN_HERE);
  const remaining = new Set(pictures.filter(Boolean)).size + takenHere.length;
  const isAnyRemoved = remaining < webPictures.size;
  return isComplete && isAnyRemoved && unseen.length === taken.length ? pictures : [];
}

function getFileName(entry: MediaParts<LocalFile | string>): string {
  const thumb = entry?.thumb;
  return typeof thumb === 'object' ? thumb.fileName : '';
}

/** Some back ends sign their addresses anew each time. */
function getPath(picture: unknown): string {
  return typeof picture === 'string' ? picture.split(/[?#]/)[0] : '';
}
