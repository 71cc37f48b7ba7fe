// What SQLite writes beside a database: a head, then the changed pages, each with a head of its own that ends with a
// checksum. That goes on from the one before. SQLite reads up to the first that doesn't fit, and says nothing.
const HEAD_BYTES = 32;
const PAGE_HEAD_BYTES = 24;
const CHECKSUM_BYTES = 8;
const PAGE_SIZE = 8;
/** What the engine takes for a new database. */
const USUAL_PAGE_BYTES = 8192;
/** Where two numbers stand that all pages share which were written since the journal was begun anew. */
const MARKS = 16;
const PAGE_MARKS = 8;

/**
 * Whether SQLite would pass over changes that were reported as stored. The last ones may well be cut off when the device
 * went off. But they are only written when all before them are safe: nothing that is whole stands behind a gap then.
 */
export function isJournalDamaged(journal: Uint8Array): boolean {
  const view = new DataView(journal.buffer, journal.byteOffset, journal.byteLength);
  if (view.byteLength < HEAD_BYTES) {
    return false;
  }
  let checksum = readChecksum(view, HEAD_BYTES);
  let isCutOff = !isSame(sum(view, 0, HEAD_BYTES - CHECKSUM_BYTES, [0, 0]), checksum);
  let hasEnded = false;
  const pageSize = view.getUint32(PAGE_SIZE);
  const isPowerOfTwo = pageSize > 0 && (pageSize & (pageSize - 1)) === 0;
  const pageBytes = isPowerOfTwo ? pageSize : USUAL_PAGE_BYTES;
  const step = PAGE_HEAD_BYTES + pageBytes;
  for (let head = HEAD_BYTES; head + step <= view.byteLength; head += step) {
    const page = head + PAGE_HEAD_BYTES;
    const marks = [0, 4].map(
      (offset) => view.getUint32(head + PAGE_MARKS + offset) === view.getUint32(MARKS + offset),
    );
    const expected = sum(view, page, pageBytes, sum(view, head, PAGE_MARKS, checksum));
    checksum = readChecksum(view, page);
    // One of the marks may be what is damaged. Pages from before the journal was begun anew have neither.
    const isWhole = marks.includes(true) && isSame(expected, checksum);
    isCutOff ||= !isWhole || marks.includes(false);
    if (isCutOff && isWhole && hasEnded) {
      return true;
    }
    // The last page of a transaction says how many the database has then.
    hasEnded ||= isCutOff && marks.includes(true) && view.getUint32(head + 4) > 0;
  }
  return false;
}

type Checksum = [number, number];

function readChecksum(view: DataView, end: number): Checksum {
  return [view.getUint32(end - CHECKSUM_BYTES), view.getUint32(end - CHECKSUM_BYTES / 2)];
}

function sum(view: DataView, start: number, bytes: number, before: Checksum): Checksum {
  let [first, second] = before;
  for (let position = start; position < start + bytes; position += 8) {
    first = (first + view.getUint32(position, true) + second) >>> 0;
    second = (second + view.getUint32(position + 4, true) + first) >>> 0;
  }
  return [first, second];
}

function isSame(one: Checksum, other: Checksum): boolean {
  return one[0] === other[0] && one[1] === other[1];
}
