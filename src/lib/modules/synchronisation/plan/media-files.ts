import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import type { MediaPart } from '#lib/storage/files/media-value';
import type { FilesByField } from './sync-plan';

/** The order in which files are named. */
const PARTS: readonly MediaPart[] = ['thumb', 'picture', 'video'];

/** A picture or a video as a document holds it. */
export type MediaParts<Part> = Partial<Record<MediaPart, Part>> | null;

/** The fields that hold pictures or videos. */
export function getMediaFields(fields: readonly TableField[]): TableField[] {
  return fields.filter(({ type }) => type === 'IMAGE' || type === 'VIDEO');
}

/** The files that a document of the back end names. */
export function getFilesToDownload(
  mediaFields: readonly TableField[],
  document: DocumentRecord,
  getUrl: (name: string) => string | undefined,
): FilesByField {
  const files = mediaFields.map(({ name, type: nature }) => [
    name,
    readMediaEntries<string>(document[name]).map((entry) =>
      PARTS.flatMap((type) => {
        const file = entry?.[type];
        return file ? [{ nature, type, url: getUrl(file) }] : [];
      }),
    ),
  ]);
  return Object.fromEntries(files);
}

/** The entries of a media value, which may be their JSON text. Anything else holds no media. */
export function readMediaEntries<Part>(value: unknown): MediaParts<Part>[] {
  const entries = typeof value === 'string' ? parse(value) : value;
  return Array.isArray(entries) ? entries : [];
}

function parse(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}
