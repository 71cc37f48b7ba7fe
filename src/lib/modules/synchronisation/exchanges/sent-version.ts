import { StaticConfig } from '#lib/config-management/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { isRelation, isStructured } from '#lib/storage/database/table-columns';
import { isDeleted } from '#lib/synchronisation/plan/compare-documents';
import { getMediaFields, readMediaEntries } from '#lib/synchronisation/plan/media-files';

/** How long a document may be on its way to a back end that dates it when it comes in, in milliseconds. */
const LONGEST_WAY = 60_000;

/** A document as it left for the back end. Times are in milliseconds by the clock of the back end. */
export interface SentVersion {
  /** When the document changed. */
  time: number;
  /** The same as the row says it. */
  rowTime: number;
  /** When it left. */
  sentAt: number;
  document: DocumentRecord;
}

/** A version whose arrival the back end has not shown yet. */
export interface PendingVersion {
  localId: number;
  /** The key of the document, if the back end has told one. */
  key: unknown;
  /** When the last version changed that both sides are known to have held. */
  webTime: number | null;
  sent: SentVersion;
}

/** "lost": it never arrived. "replaced": it did, and others have changed the document since. */
export type Arrival =
  | { localId: number; outcome: 'arrived'; key: unknown; webTime: number | null }
  | { localId: number; outcome: 'lost' | 'replaced' };

export interface WebVersion {
  document: DocumentRecord;
  /** None for a back end that tells no times. */
  time: number | null;
}

/**
 * Finds out what became of versions that left. The back end's documents are given by their keys; those
 * that no local row has are where a new document is looked for whose key never came.
 */
export function findArrivals(
  pending: readonly PendingVersion[],
  webVersions: ReadonlyMap<unknown, WebVersion>,
  knownKeys: ReadonlySet<unknown>,
  fields: readonly TableField[],
): Arrival[] {
  const strangers = new Map([...webVersions].filter(([key]) => !knownKeys.has(key)));
  return pending.map(({ localId, key: knownKey, webTime, sent }): Arrival => {
    const key = knownKey ?? findKey(sent, strangers, fields);
    const web = webVersions.get(key);
    if (web && (!knownKey || isArrived(sent, web, fields))) {
      strangers.delete(key);
      return { localId, outcome: 'arrived', key, webTime: web.time };
    }
    return { localId, outcome: web && webTime === sent.time ? 'replaced' : 'lost' };
  });
}

/**
 * Whether the back end holds the version that left for a document with a key. Files can't be compared, and
 * they may be all that others have changed: then the time must fit too.
 */
function isArrived(
  { time, sentAt, document }: SentVersion,
  web: WebVersion,
  fields: readonly TableField[],
): boolean {
  const mediaFields = getMediaFields(fields);
  const hasAsManyFiles = mediaFields.every(
    ({ name }) => countFiles(document[name]) === countFiles(web.document[name]),
  );
  const isTimeFitting =
    web.time === null ||
    web.time === time ||
    (hasAsManyFiles && web.time >= sentAt - 1000 && web.time < sentAt + LONGEST_WAY);
  return (
    isSameVersion(document, web.document, fields) && (mediaFields.length === 0 || isTimeFitting)
  );
}

function countFiles(media: unknown): number {
  return readMediaEntries(media).length;
}

/** One that is alike but older is somebody else's. Some back ends date documents when they come in. */
function findKey(
  { time, sentAt, document }: SentVersion,
  strangers: ReadonlyMap<unknown, WebVersion>,
  fields: readonly TableField[],
): unknown {
  const alike = [...strangers].filter(([, web]) => isSameVersion(document, web.document, fields));
  const [key] =
    alike.find(([, web]) => web.time === time) ??
    alike.find(([, web]) => web.time === null || web.time >= sentAt - 1000) ??
    [];
  return key;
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
      .filter(({ name, type }) => name in web && type !== 'IMAGE' && type !== 'VIDEO')
      .every((field) => isSame(toText(sent[field.name], field), toText(web[field.name], field)))
  );
}

function isSame(one: string, other: string): boolean {
  return one === other || (!!one && !!other && Number(one) === Number(other));
}

function toText(value: unknown, field: TableField): string {
  if (isRelation(field)) {
    const key = getRelatedKey(value, field);
    return Number(key) <= 0 ? '' : String(key ?? '');
  }
  if (typeof value === 'boolean') {
    return String(Number(value));
  }
  if (typeof value === 'string') {
    return isStructured(field) ? normalizeJson(value) : value;
  }
  return value == null ? '' : JSON.stringify(value);
}

/** The key of a related document, which may stand there itself. */
export function getRelatedKey(value: unknown, { relation }: TableField): unknown {
  return typeof value === 'object' && value !== null
    ? (value as DocumentRecord)[StaticConfig.getUniqKey(relation?.dbName ?? '')]
    : value;
}

function normalizeJson(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text));
  } catch {
    return text;
  }
}
