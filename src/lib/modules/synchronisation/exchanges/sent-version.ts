import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { dateAfter, isDeleted } from '#lib/synchronisation/plan/compare-documents';
import { findWebPath } from '#lib/synchronisation/plan/file-names';
import type { FileNames } from '#lib/synchronisation/plan/file-names';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';
import { isRounded, isSameField, toText } from './document-values';
import { UNKNOWN_VERSION } from './exchange-statements';
import { findUnsentFields } from './unsent-fields';
import type { UnsentFields } from './unsent-fields';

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
  /** The fields that no document of the back end named then. */
  unnamed?: string[];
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
  /** Whether the row has not changed since. */
  isNewest?: boolean;
}

/**
 * "lost": it never arrived. "replaced": it did, and whoever has changed it since knew it. "overtaken": it did, and
 * somebody who did not know it has put another version in its place.
 */
type Replacement = 'lost' | 'replaced' | 'overtaken';

export type Arrival = UnsentFields & { localId: number } & (
    { outcome: 'arrived'; key: unknown; webTime: number | null } | { outcome: Replacement }
  );

/** What is known of the back end of a table. */
export interface KnownManners {
  /** The fields that no document names. */
  unnamed: readonly string[];
  /** Whether documents keep the times that they are sent with. */
  keepsTimes: boolean;
}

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

/** Whether the back end has answered it. */
export function isAnswered({ key, webTime, sent }: PendingVersion): boolean {
  return !!key && webTime === sent.time;
}

/** Whether what others sent without knowing this version may still be on its way, and take its place. */
export function isReplaceable({ sent, isNewest }: PendingVersion, now: number): boolean {
  const sentAt = sent.attempts.at(-1)?.sentAt ?? 0;
  return !!isNewest && now - sentAt < LONGEST_WAY;
}

/** Whether a document has come back with a time that it can only have from here. */
export function areTimesKept(
  pending: readonly PendingVersion[],
  webVersions: ReadonlyMap<unknown, WebVersion>,
): boolean {
  return pending.some(
    ({ key, sent: { time, attempts } }) =>
      key && webVersions.get(key)?.time === time && !isWithinAttempt(attempts, time),
  );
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
  names: FileNames = new Map(),
  { unnamed, keepsTimes }: KnownManners = { unnamed: [], keepsTimes: false },
): Arrival[] {
  const strangers = new Map([...webVersions].filter(([key]) => !knownKeys.has(key)));
  const known = fields.filter(({ name }) => !unnamed.includes(name));
  return pending.flatMap((version): Arrival[] => {
    const { localId, key: knownKey, sent } = version;
    const key = knownKey ?? findKey(sent, strangers, fields, keepsTimes);
    const web = webVersions.get(key);
    if (!web) {
      return [];
    }
    const shown = {
      before: version.before,
      sent: sent.document,
      web: web.document,
      isAnswered: isAnswered(version),
    };
    const unsentFields = findUnsentFields(fields, shown, {
      then: sent.unnamed ?? [],
      now: unnamed,
    });
    if (
      knownKey &&
      (!isArrived(version, web, known, names) || isMixed(version, web.document, known, names))
    ) {
      const outcome = findReplacement(version, web, known, names);
      return [{ localId, outcome, ...unsentFields }];
    }
    strangers.delete(key);
    const isAddedTo =
      !knownKey && fields.filter(isMedia).some((field) => hasMoreFiles(field, sent, web));
    const webTime = isAddedTo ? UNKNOWN_VERSION : web.time;
    return [{ localId, outcome: 'arrived', key, webTime, ...unsentFields }];
  });
}

/**
 * Whether the back end holds the version that left for a document with a key. Files can hardly be compared, and
 * they may be all that others have changed: then the time must fit too.
 */
function isArrived(
  { before, sent: { time, attempts, document } }: PendingVersion,
  web: WebVersion,
  fields: readonly TableField[],
  names: FileNames,
): boolean {
  const mediaFields = fields.filter(isMedia);
  const hasFiles = (field: TableField) =>
    hasSameFiles(field, document, web.document, names) &&
    // A picture whose name is not known yet is none that was there before.
    !(before && isMixedList(field, { before, sent: document, web: web.document }, names));
  const isTimeFitting =
    web.time === null ||
    web.time === time ||
    (mediaFields.every(hasFiles) && isWithinAttempt(attempts, web.time));
  return (
    attempts.length > 0 &&
    isSameVersion(document, web.document, fields) &&
    (mediaFields.length === 0 || isTimeFitting)
  );
}

/** Finds out how the back end came to hold another version than the one that left. */
function findReplacement(
  version: PendingVersion,
  web: WebVersion,
  fields: readonly TableField[],
  names: FileNames,
): Replacement {
  const { before, sent } = version;
  if (sent.attempts.length === 0) {
    // The back end has refused it each time.
    return 'lost';
  }
  const { xxx_crossed } = web.document;
  if (Array.isArray(xxx_crossed) && xxx_crossed.includes(sent.time / 1000)) {
    // The back end knows that whoever replaced it could not know it.
    return isAnswered(version) ? 'overtaken' : 'lost';
  }
  const isMixture = isMixed(version, web.document, fields, names);
  // Two changes that soon follow one version are dated alike.
  if (!before || web.time === null || (web.time === sent.time && !isMixture)) {
    // Some back ends keep of a field what they like.
    return isAnswered(version) ? 'replaced' : 'lost';
  }
  const versions = { before, sent: sent.document, web: web.document };
  const origins = fields.map((field) => findOrigin(field, versions, names));
  const sentAt = sent.attempts[0]?.sentAt ?? sent.time;
  const { endedAt } = getWay(sent.attempts.at(-1) ?? { sentAt });
  // Whoever knew what left has seen it arrive, and has dated the next change later.
  const knownFrom = Math.max(endedAt + SHORTEST_CHANGE, dateAfter(0, sent.time / 1000) * 1000);
  const isUnknown =
    web.time < sentAt - CLOCK_ERROR ||
    (web.time < knownFrom && isMixture) ||
    (!isWithinAttempt(sent.attempts, web.time) &&
      fields
        .filter(isMedia)
        .some((field) => lacksUnseenFiles(field, sent.document, web.document, names)));
  if (isAnswered(version)) {
    return isUnknown ? 'overtaken' : 'replaced';
  }
  // Others may have made one of the changes, too. A picture whose name is not known yet may be anybody's.
  const isAnyThere = fields.some(
    (field, index) =>
      origins[index] === 'sent' &&
      !(isMedia(field) && findWebPaths(sent.document[field.name], names).includes('')),
  );
  return isAnyThere && !origins.includes('before') && !isUnknown ? 'replaced' : 'lost';
}

/** Whether the back end has something new that somebody made of the version before the one that left. */
function isMixed(
  { before, sent: { document: sent } }: PendingVersion,
  web: DocumentRecord,
  fields: readonly TableField[],
  names: FileNames,
): boolean {
  if (!before) {
    return false;
  }
  const versions = { before, sent, web };
  const origins = fields.map((field) => findOrigin(field, versions, names));
  return (
    origins.includes('others') &&
    (origins.includes('before') ||
      fields.some(
        (field, index) =>
          origins[index] === 'others' && isMedia(field) && isMixedList(field, versions, names),
      ))
  );
}

/** Whose value the back end has in a field, if that tells anything. */
function findOrigin(
  field: TableField,
  { before, sent, web }: Record<'before' | 'sent' | 'web', DocumentRecord>,
  names: FileNames,
): 'before' | 'sent' | 'others' | undefined {
  const isSame = isMedia(field) ? hasSameFiles : isSameField;
  const [isAsBefore, isAsSent] = [before, sent].map((each) => isSame(field, each, web, names));
  // Some back ends don't name what is empty, as it may have been before.
  const tellsNothing = !(field.name in web) && !isAsBefore;
  if (tellsNothing || (isAsBefore && isAsSent)) {
    return undefined;
  }
  return isAsSent ? 'sent' : isAsBefore ? 'before' : 'others';
}

/** A document of the back end that reads the same is somebody else's unless its time tells that it came from here. */
function findKey(
  { time, attempts, document, unnamed = [] }: SentVersion,
  strangers: ReadonlyMap<unknown, WebVersion>,
  fields: readonly TableField[],
  keepsTimes: boolean,
): unknown {
  const alike = [...strangers].filter(([, web]) =>
    isSameVersion(
      document,
      web.document,
      // The back end may have got the column since, or keep fewer digits.
      fields.filter(
        (field) =>
          !(unnamed.includes(field.name) && !toText(web.document[field.name], field)) &&
          !isRounded(field, document, web.document),
      ),
    ),
  );
  const [key] =
    alike.find(([, web]) => web.time === time) ??
    alike.find(
      ([, web]) => web.time === null || (!keepsTimes && isWithinAttempt(attempts, web.time)),
    ) ??
    [];
  return key;
}

/** Some back ends date documents when they come in. */
function isWithinAttempt(attempts: readonly Attempt[], time: number): boolean {
  return attempts
    .map(getWay)
    .some(({ sentAt, endedAt }) => time >= sentAt - CLOCK_ERROR && time <= endedAt + CLOCK_ERROR);
}

function getWay({ sentAt, endedAt = sentAt + LONGEST_WAY }: Attempt): Required<Attempt> {
  return { sentAt, endedAt };
}

/** Whether the back end says what was sent. It may keep numbers as texts, and has its own names for files. */
function isSameVersion(
  sent: DocumentRecord,
  web: DocumentRecord,
  fields: readonly TableField[],
): boolean {
  return (
    isDeleted(sent) === isDeleted(web) &&
    fields
      .filter((field) => field.name in web && !isMedia(field))
      .every((field) => isSameField(field, sent, web))
  );
}

function isMedia(field: TableField): boolean {
  return getMediaFields([field]).length > 0;
}

/** Whether others have added some to a new document before its key came here. */
function hasMoreFiles({ name }: TableField, sent: SentVersion, web: WebVersion): boolean {
  const [entries, webEntries] = [sent, web].map(({ document }) => readMediaEntries(document[name]));
  return webEntries.length > entries.length;
}

/** Whether there are as many, and each whose name is known is there. */
function hasSameFiles(
  { name }: TableField,
  sent: DocumentRecord,
  web: DocumentRecord,
  names: FileNames,
): boolean {
  const [paths, webPaths] = [sent, web].map((version) => findWebPaths(version[name], names));
  return (
    paths.length === webPaths.length && paths.every((path) => !path || webPaths.includes(path))
  );
}

/** Whether pictures are missing that nobody can have removed: the back end has never shown them. */
function lacksUnseenFiles(
  { name }: TableField,
  sent: DocumentRecord,
  web: DocumentRecord,
  names: FileNames,
): boolean {
  const [paths, webPaths] = [sent, web].map((version) => findWebPaths(version[name], names));
  const unseen = paths.filter((path) => !path);
  return webPaths.filter((path) => !paths.includes(path)).length < unseen.length;
}

/** Whether pictures are missing that were added to what left, or there that were removed from it. */
function isMixedList(
  { name }: TableField,
  { before, sent, web }: Record<'before' | 'sent' | 'web', DocumentRecord>,
  names: FileNames,
): boolean {
  const [pathsBefore, paths, webPaths] = [before, sent, web].map((version) =>
    findWebPaths(version[name], names),
  );
  const known = [...pathsBefore, ...paths];
  const isAnyMissing = paths.some(
    (path) => path && !pathsBefore.includes(path) && !webPaths.includes(path),
  );
  const newThere = webPaths.filter((path) => !known.includes(path));
  return (
    isAnyMissing ||
    newThere.length < paths.filter((path) => !path).length ||
    pathsBefore.some((path) => path && !paths.includes(path) && webPaths.includes(path))
  );
}

function findWebPaths(media: unknown, names: FileNames): string[] {
  return readMediaEntries<never>(media).map((entry) => findWebPath(entry, names));
}
