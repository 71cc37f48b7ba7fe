import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';

/** Which side of a document counts. "localDeleted": the back end's, since only that one is there. */
export type Verdict = 'localDeleted' | 'webMoreRecent' | 'localMoreRecent' | 'SameTime';

/** What is known of the last time at which both sides held the same version of a document. */
export interface Exchange {
  /** When that version changed, in seconds by the clock of the device; null while there is none. */
  time: number | null;
  /** Whether the document changed here since. */
  isChanged: boolean;
  /** Whether files of it are still to be fetched. */
  isIncomplete?: boolean;
}

/** By how many seconds a side must be ahead to count, since clocks differ. */
const LOCAL_LEAD = 10;
const WEB_LEAD = 30;

const MILLISECONDS_FROM = 1e12;

/**
 * Compares both sides of a document. Without an exchange only their times tell which one changed.
 * The times are converted to seconds in place, and a local document that counts is dated so late that
 * no other device overlooks it.
 */
export function compareDocuments(
  local: StoredDocument,
  web: DocumentRecord,
  exchange?: Exchange,
): Verdict {
  if (local.xxx_deleted === 1) {
    return isDeleted(web) ? 'SameTime' : 'localDeleted';
  }
  if (local.xxx_last_update === 1) {
    return 'webMoreRecent';
  }
  const webTime = convertToSeconds(web);
  const localTime = convertToSeconds(local);
  const verdict =
    exchange?.time == null
      ? compareTimes(localTime, webTime)
      : compareSinceExchange(localTime, webTime, isDeleted(web), exchange.time, exchange.isChanged);
  if (verdict === 'localMoreRecent' && !Number.isNaN(webTime)) {
    local.xxx_last_update = dateAfter(localTime, webTime);
  }
  const isWanted = isDeleted(web) || exchange?.isIncomplete;
  return verdict === 'SameTime' && isWanted ? 'webMoreRecent' : verdict;
}

/** A missing time is neither earlier nor later than any other. */
function compareTimes(localTime: number, webTime: number): Verdict {
  if (localTime > webTime + LOCAL_LEAD) {
    return 'localMoreRecent';
  }
  return localTime + WEB_LEAD < webTime ? 'webMoreRecent' : 'SameTime';
}

/** A side that has not changed never counts against one that has; of two changes the later one does. */
function compareSinceExchange(
  localTime: number,
  webTime: number,
  isWebDeleted: boolean,
  exchangeTime: number,
  isChanged: boolean,
): Verdict {
  const isWebChanged = isOtherTime(webTime, exchangeTime);
  if (!isChanged) {
    const verdict = compareTimes(exchangeTime, webTime);
    return verdict === 'SameTime' && isWebChanged ? 'webMoreRecent' : verdict;
  }
  // Others date their changes alike.
  const changeTime = dateAfter(localTime, exchangeTime);
  const lead = isWebDeleted ? LOCAL_LEAD : 0;
  return !isWebChanged || changeTime > webTime + lead ? 'localMoreRecent' : 'webMoreRecent';
}

/** The time of a change, so late after the version before that no other device overlooks it. */
export function dateAfter(time: number, versionBefore: number): number {
  return Math.max(time, Math.ceil(versionBefore) + WEB_LEAD + 1);
}

/** Whether the back end holds another version than both sides held. */
export function isChangedThere(web: DocumentRecord, exchange: Exchange): boolean {
  return exchange.time !== null && isOtherTime(convertToSeconds(web), exchange.time);
}

function isOtherTime(webTime: number, exchangeTime: number): boolean {
  return Math.abs(webTime - exchangeTime) >= 0.001;
}

export function isDeleted(web: DocumentRecord): boolean {
  return Number(web.xxx_deleted) === 1;
}

function convertToSeconds(document: DocumentRecord): number {
  const time = Number(document.xxx_last_update);
  if (time <= MILLISECONDS_FROM || Number.isNaN(time)) {
    return time;
  }
  return (document.xxx_last_update = time / 1000);
}
