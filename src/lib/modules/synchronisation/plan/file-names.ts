import type { LocalFile } from '#lib/storage/files/media-value';
import type { MediaParts } from './media-files';

/** A picture or a video: files of this device, or what the back end calls them. */
export type MixedEntry = MediaParts<LocalFile | string>;

/** What the back end calls pictures and videos, by the file that stands for each of them here. */
export type FileNames = ReadonlyMap<string, string>;

/** The file that stands for a picture or a video here, if it has any. */
export function getOwnFile(entry: MixedEntry): string | undefined {
  const files = [entry?.thumb, entry?.picture, entry?.video];
  return files.find((file) => typeof file === 'object')?.fileName;
}

/** What the back end calls a picture or a video, if the entry says so. */
export function getWebName(entry: MixedEntry): string | undefined {
  const names = [entry?.picture, entry?.video, entry?.thumb];
  return names.find((name) => typeof name === 'string');
}

/** Some back ends sign their addresses anew each time. */
export function getPath(webName = ''): string {
  return webName.split(/[?#]/)[0];
}

/** What the back end calls a picture or a video of either side; empty when that is not known. */
export function findWebPath(entry: MixedEntry, names: FileNames): string {
  return getPath(names.get(getOwnFile(entry) ?? '') || getWebName(entry));
}

/** The picture or the video itself, without its thumbnail. */
export function getMedia<Part>(entry: MediaParts<Part>): Part | undefined {
  return entry?.picture ?? entry?.video;
}

/** Whether the device has more than a thumbnail. */
export function isHeld(entry: MixedEntry): boolean {
  return typeof getMedia(entry) === 'object';
}

/** Whether only the back end has some of its files. */
export function lacksFiles(entry: MixedEntry): boolean {
  return !!entry && (!isHeld(entry) || typeof entry.thumb === 'string');
}

/**
 * Finds out what the back end calls files that it got from here. Both sides hold the same version: what has
 * no name yet stands in the same order.
 */
export function findNewNames(
  entries: readonly MixedEntry[],
  webEntries: readonly MixedEntry[],
  names: FileNames,
): { fileName: string; picture: string }[] {
  const webNames = webEntries.map((entry) => getWebName(entry) ?? '');
  const nameless = entries.filter((entry) => {
    const path = findWebPath(entry, names);
    const index = webNames.findIndex((name) => getPath(name) === path);
    webNames.splice(index, index < 0 ? 0 : 1);
    return index < 0;
  });
  return nameless.length === webNames.length && nameless.every(isHeld)
    ? nameless.map((entry, index) => ({
        fileName: getOwnFile(entry) ?? '',
        picture: webNames[index],
      }))
    : [];
}
