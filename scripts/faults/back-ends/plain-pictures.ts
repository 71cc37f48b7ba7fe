import { createHash } from 'node:crypto';
import { KeptFile } from '../../../peers/back-end/media-files.ts';
import { mergeMedia } from '../../../peers/back-end/media-values.ts';
import type { MediaEntry } from '../../../peers/back-end/media-values.ts';

/** Keeps the files of a request, and answers its parts with their names. */
export function keepFiles(
  body: Record<string, unknown>,
  files: Map<string, Buffer>,
): Record<string, unknown> {
  return Object.fromEntries(
    Object.entries(body).map(([part, value]) => {
      if (!Buffer.isBuffer(value)) {
        return [part, value];
      }
      const name = createHash('sha256').update(value).digest('hex');
      files.set(name, value);
      return [part, new KeptFile(part, '', value.length, name)];
    }),
  );
}

/**
 * The media of a field after a request, each at the place that the request names. Only a request without gaps says that
 * there are no others.
 */
export function placeMedia(
  field: string,
  body: Record<string, unknown>,
  stored: MediaEntry[],
): MediaEntry[] {
  const places = Object.keys(body).flatMap((part) => {
    const [, place] = /^(\d+)_(?:picture|video)$/.exec(part.replace(`${field}_`, '')) ?? [];
    return part.startsWith(`${field}_`) && place ? Number(place) : [];
  });
  const sent = mergeMedia(field, body, []);
  if (places.length === 0 || places.length > Math.max(...places)) {
    return mergeMedia(field, body, stored);
  }
  const entries = [...stored];
  places.forEach((place, index) => (entries[place] = sent[index]));
  return entries.filter(Boolean);
}
