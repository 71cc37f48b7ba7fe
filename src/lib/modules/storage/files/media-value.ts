import type { SafeUrl } from '@angular/platform-browser';

export const MEDIA_PARTS = ['picture', 'thumb', 'video'] as const;
export type MediaPart = (typeof MEDIA_PARTS)[number];

/** A record that names a kept file, in one of the two forms that documents hold. */
export interface NamedFile {
  fileName?: string;
  assetName?: string;
}

/** The reference to a kept file, as documents hold it. */
export interface LocalFile extends NamedFile {
  fileName: string;
  /** "asset" for a file of the project configuration, "media" for one of a document. */
  origin: string;
  type?: MediaPart;
}

/** A kept file with its content in a browser, or with its path on a phone. */
export interface LoadedFile extends LocalFile {
  fileBlob?: Blob;
  filePath?: string;
}

/** A file in the phone's documents folder. */
export interface MobileFile {
  path: string;
  name: string;
}

/** A part of a capture that no document holds yet. */
export interface CapturedFile {
  type: MediaPart;
  fileWeb?: Blob;
  fileMobile?: MobileFile;
}

export type StoredMedia = Partial<Record<MediaPart, LocalFile>>;
export type InputMedia = { object: 'InputMedia' } & Partial<Record<MediaPart, CapturedFile>>;
export type MediaEntry = StoredMedia | InputMedia;
export type LoadedMedia = Partial<Record<MediaPart, LoadedFile | null>>;

/** What a picture or a player shows: a path, or an address that the page may use. */
export type MediaAddress = string | SafeUrl;
export type MediaAddresses = Partial<Record<MediaPart, MediaAddress>>;

/** Pictures, thumbnails and videos of a document, in the order in which they are shown. */
export type MediaValue = MediaEntry[];

export function getStoredName({ fileName, assetName }: NamedFile): string {
  return fileName || assetName || '';
}

/** The file that stands for a media field as a whole: its first picture that is here, in its small form. */
export function findFirstPicture(entries: MediaValue): LocalFile | undefined {
  return entries
    .flatMap((entry) => (isInputMedia(entry) ? [] : [entry.thumb, entry.picture]))
    .find((file) => typeof file === 'object' && file);
}

export function isInputMedia(entry: MediaEntry): entry is InputMedia {
  return 'object' in entry && entry.object === 'InputMedia';
}

/** The temporary files that a capture holds. */
export function getCapturedNames(entry: InputMedia): string[] {
  return MEDIA_PARTS.flatMap((part) => {
    const { fileMobile, fileWeb } = entry[part] ?? {};
    return fileMobile?.path ?? (fileWeb instanceof File ? fileWeb.name : []);
  });
}
