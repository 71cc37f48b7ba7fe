import { KeptFile } from './media-files.ts';

/** A picture or a video in a document: the names of its files. */
export interface MediaEntry {
  thumb?: string;
  picture?: string;
  video?: string;
}

/**
 * The media of a field after a request. Devices send the files that they hold, by their place in the list,
 * and nothing for a picture of which they only have the thumbnail: those stay. An empty list empties the field.
 */
export function mergeMedia(
  field: string,
  body: Record<string, unknown>,
  stored: MediaEntry[],
): MediaEntry[] {
  const sent = getSentMedia(field, body);
  if (sent.length === 0) {
    return isEmptied(body[field]) ? [] : stored;
  }
  const entries = Object.values(sent);
  if (entries.length === sent.length) {
    return entries;
  }
  const merged = stored.filter((entry) => !entries.some((other) => isSame(entry, other)));
  Object.entries(sent).forEach(([place, entry]) => merged.splice(Number(place), 0, entry));
  return merged;
}

/** The field that a part of a request belongs to. */
export function getFieldName(part: string): string {
  return part.replace(/_\d+_(thumb|picture|video)$/, '');
}

/** Forms write a list, and an empty text where nobody ever took a picture. */
function isEmptied(value: unknown): boolean {
  return value === '' || value === '[]' || (Array.isArray(value) && value.length === 0);
}

/** With a gap in the place of each entry that sent no file. */
function getSentMedia(field: string, body: Record<string, unknown>): MediaEntry[] {
  const sent: MediaEntry[] = [];
  for (const [name, value] of Object.entries(body)) {
    const place = name.startsWith(`${field}_`) ? name.slice(field.length + 1) : '';
    const [, index, part] = /^(\d+)_(thumb|picture|video)$/.exec(place) ?? [];
    if (part && value instanceof KeptFile) {
      sent[Number(index)] = { ...sent[Number(index)], [part]: value.name };
    }
  }
  return sent;
}

function isSame(entry: MediaEntry, other: MediaEntry): boolean {
  return entry.picture === other.picture && entry.video === other.video;
}
