import type { LocalFile } from '#lib/storage/files/media-value';
import type { MediaParts } from './media-files';
import type { FetchedThumbnail } from './sync-plan';

/**
 * What the back end calls the picture of each entry that has only its thumbnail here, if one was removed.
 * Answers none when the back end has a picture that the user may never have seen: that must stay.
 */
export function findRemainingPictures(
  entries: readonly MediaParts<LocalFile | string>[],
  webEntries: readonly MediaParts<string>[],
  thumbnails: readonly FetchedThumbnail[],
): (string | undefined)[] {
  const webPictures = new Map(
    webEntries.map((entry) => [getPath(entry?.picture), entry?.picture] as const),
  );
  const seen = new Map(thumbnails.map(({ fileName, picture }) => [fileName, getPath(picture)]));
  const seenPictures = new Set(seen.values());
  const areAllSeen = [...webPictures.keys()].every((path) => path && seenPictures.has(path));

  const pictures = entries.map((entry) => {
    const { thumb } = entry ?? {};
    return typeof thumb === 'object' && !entry?.picture
      ? webPictures.get(seen.get(thumb.fileName))
      : undefined;
  });
  const areAllComplete = entries.every((entry, index) => !!(pictures[index] ?? entry?.picture));
  const isAnyRemoved = new Set(pictures.filter(Boolean)).size < webPictures.size;
  return areAllSeen && areAllComplete && isAnyRemoved ? pictures : [];
}

/** Some back ends sign their addresses anew each time. */
function getPath(picture: unknown): string | undefined {
  return typeof picture === 'string' ? picture.split(/[?#]/)[0] : undefined;
}
