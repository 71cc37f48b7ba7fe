import type { StoredMedia } from '#lib/storage/files/media-value';

/** Each letter is a picture of this device. Capitals were taken here and have all files, the others only a thumbnail. */
export function picturesHere(names: string): StoredMedia[] {
  return [...names].map((name) => {
    const file = { fileName: name, origin: 'media' };
    return name < 'a' ? { thumb: file, picture: file } : { thumb: file };
  });
}
