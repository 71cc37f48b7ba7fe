import { concatMap, from, map, of, reduce, toArray } from 'rxjs';
import type { Observable } from 'rxjs';
import { isInputMedia, MEDIA_PARTS } from './media-value';
import type { InputMedia, LocalFile, MediaEntry } from './media-value';

/** What becomes of a media entry; null leaves it out. */
type EntryChange = (entry: MediaEntry) => Observable<MediaEntry | null>;

/** All media entries of a value, wherever they stand in it: rows of a list hold theirs deep inside. */
export function findMedia(value: unknown): MediaEntry[] {
  if (isMediaEntry(value)) {
    return [value];
  }
  return getItems(value).flatMap(findMedia);
}

export function findCaptures(value: unknown): InputMedia[] {
  return findMedia(value).filter(isInputMedia);
}

/** The files that an entry holds for a document. One that never came has only the name that the back end gave it. */
export function getStoredFiles(entry: MediaEntry): LocalFile[] {
  return isInputMedia(entry)
    ? []
    : MEDIA_PARTS.flatMap((part) => entry[part] ?? []).filter((file) => typeof file === 'object');
}

/** Emits the value with its media entries changed one after another. Whoever holds the value keeps it as it was. */
export function changeMedia(value: unknown, change: EntryChange): Observable<unknown> {
  if (isMediaEntry(value)) {
    return change(value);
  }
  if (Array.isArray(value)) {
    return from(value).pipe(
      concatMap((item) => changeMedia(item, change).pipe(map((changed) => ({ item, changed })))),
      // Only what was a media entry can be left out.
      concatMap(({ item, changed }) => (changed === null && item !== null ? [] : [changed])),
      toArray(),
    );
  }
  if (isRecord(value)) {
    return from(Object.entries(value)).pipe(
      concatMap(([key, item]) =>
        changeMedia(item, change).pipe(map((changed) => ({ [key]: changed }))),
      ),
      reduce((record, member) => Object.assign(record, member), {}),
    );
  }
  return of(value);
}

function isMediaEntry(value: unknown): value is MediaEntry {
  return (
    isRecord(value) &&
    (value.object === 'InputMedia' ||
      MEDIA_PARTS.some((part) => isRecord(value[part]) && value[part].origin === 'media'))
  );
}

function getItems(value: unknown): unknown[] {
  if (Array.isArray(value)) {
    return value;
  }
  return isRecord(value) ? Object.values(value) : [];
}

function isRecord(value: unknown): value is Record<string, unknown> {
  return value?.constructor === Object;
}
