import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { dateAfter, isDeleted } from '#lib/synchronisation/plan/compare-documents';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import { isSameField } from './document-values';

/** How long a document may be on its way when nobody has noted the end, in milliseconds. */
const LONGEST_WAY = 60_000;
/** Back ends may tell their time and date documents in whole seconds. */
const CLOCK_ERROR = 2000;
/** Nobody has seen what left, and changed it, within this time. */
const SHORTEST_CHANGE = 10_000;

/** A document as it left for the back end. Times are in milliseconds by the clock of the back end. */
export interface SentVersion {
  /** When the document changed. */
  time: number;
  /** The same as the row says it. */
  rowTime: number;
  /** It leaves again when nobody knows whether it has arrived. */
  attempts: Attempt[];
  document: DocumentRecord;
}

export interface Attempt {
  sentAt: number;
  /** When it was answered or failed; unknown when the application ended before. */
  endedAt?: number;
}

/** A version whose arrival the back end has not shown yet. */
export interface PendingVersion {
  localId: number;
  /** The key of the document, if the back end has told one. */
  key: unknown;
  /** When the last version changed that both sides are known to have held. */
  webTime: number | null;
  sent: SentVersion;
  /** The version before, if it is known. */
  before?: DocumentRecord;
}

/**
 * "lost": it never arrived. "replaced": it did, and whoever has changed it since knew it. "overtaken": it did, and
 * somebody who did not know it has put another version in its place.
 */
type Replacement = 'lost' | 'replaced' | 'overtaken';

export type Arrival =
  | { localId: number; outcome: 'arrived'; key: unknown; webTime: number | null }
  | { localId: number; outcome: Replacement };

export interface WebVersion {
  document: DocumentRecord;
  /** None for a back end that tells no times. */
  time: number | null;
}

/** Reads the note of a version that left. Older notes tell only when that was. */
export function readSentVersion(note: unknown): SentVersion {
  const version = JSON.parse(String(note)) as SentVersion & Attempt;
  return { ...version, attempts: version.attempts ?? [{ sentAt: version.sentAt }] };
}

/**
 * Finds out what became of versions that left, as far as the back end shows their documents. These are given by
 * their keys; those that no local row has are where a new document is looked for whose key never came.
 */
export function findArrivals(
  pending: readonly PendingVersion[],
  webVersions: ReadonlyMap<unknown, WebVersion>,
  knownKeys: ReadonlySet<unknown>,
  fields: readonly TableField[],
): Arrival[] {
  const strangers = new Map([...webVersions].filter(([key]) => !knownKeys.has(key)));
  return pending.flatMap((version): Arrival[] => {
    const { localId, key: knownKey, sent } = version;
    const key = knownKey ?? findKey(sent, strangers, fields);
    const web = webVersions.get(key);
    if (!web) {
      return [];
    }
    if (knownKey && !isArrived(sent, web, fields)) {
      return [{ localId, outcome: findReplacement(version, web, fields) }];
    }
    strangers.delete(key);
    return [{ localId, outcome: 'arrived', key, webTime: web.time }];
  });
}

/**
 * Whether the back end holds the version that left for a document with a key. Files can't be compared, and
 * they may be all that others have changed: then the time must fit too.
 */
function isArrived(
  { time, attempts, document }: SentVersion,
  web: WebVersion,
  fields: readonly TableField[],
): boolean {
  const isTimeFitting =
    web.time === null ||
    web.time === time ||
    (hasAsManyFiles(document, web.document, fields) && isWithinAttempt(attempts, web.time));
  return (
    isSameVersion(document, web.document, fields) &&
    (getMediaFields(fields).length === 0 || isTimeFitting)
  );
}

/** Finds out how the back end came to hold another version than the one that left. */
function findReplacement(
  { webTime, before, sent: { time, attempts, document } }: PendingVersion,
  web: WebVersion,
  fields: readonly TableField[],
): Replacement {
  const isAnswered = webTime === time;
  if (!before || web.time === null || web.time === time) {
    // Some back ends keep of a field what they like.
    return isAnswered ? 'replaced' : 'lost';
  }
  const [{ sentAt }] = attempts;
  if (web.time < sentAt - CLOCK_ERROR) {
    return isAnswered ? 'overtaken' : 'lost';
  }
  const isKnown = getComparableFields(fields, web.document).some(
    (field) => !isSameField(field, before, document) && isSameField(field, document, web.document),
  );
  if (isKnown || !isAnswered) {
    return isKnown ? 'replaced' : 'lost';
  }
  const isOthers =
    !isSameVersion(before, web.document, fields) || !hasAsManyFiles(before, web.document, fields);
  // Whoever knew it has dated the next change later.
  const knownFrom = Math.max(sentAt + SHORTEST_CHANGE, dateAfter(0, time / 1000) * 1000);
  return isOthers && web.time < knownFrom ? 'overtaken' : 'replaced';
}

/** A document of the back end that reads the same is somebody else's unless its time tells that it came from here. */
function findKey(
  { time, attempts, document }: SentVersion,
  strangers: ReadonlyMap<unknown, WebVersion>,
  fields: readonly TableField[],
): unknown {
  const alike = [...strangers].filter(([, web]) => isSameVersion(document, web.document, fields));
  const [key] =
    alike.find(([, web]) => web.time === time) ??
    alike.find(([, web]) => web.time === null || isWithinAttempt(attempts, web.time)) ??
    [];
  return key;
}

/** Some back ends date documents when they come in. */
function isWithinAttempt(attempts: readonly Attempt[], time: number): boolean {
  return attempts.some(
    ({ sentAt, endedAt = sentAt + LONGEST_WAY }) =>
      time >= sentAt - CLOCK_ERROR && time <= endedAt + CLOCK_ERROR,
  );
}

/** Whether the back end says what was sent. It may keep numbers as texts, and has its own names for files. */
function isSameVersion(
  sent: DocumentRecord,
  web: DocumentRecord,
  fields: readonly TableField[],
): boolean {
  return (
    isDeleted(sent) === isDeleted(web) &&
    getComparableFields(fields, web).every((field) => isSameField(field, sent, web))
  );
}

function getComparableFields(fields: readonly TableField[], web: DocumentRecord): TableField[] {
  return fields.filter(({ name, type }) => name in web && type !== 'IMAGE' && type !== 'VIDEO');
}

function hasAsManyFiles(
  one: DocumentRecord,
  other: DocumentRecord,
  fields: readonly TableField[],
): boolean {
  return getMediaFields(fields).every(
    ({ name }) => readMediaEntries(one[name]).length === readMediaEntries(other[name]).length,
  );
}
