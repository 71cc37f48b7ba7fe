/*
 * Checks what becomes of versions that have left, as findArrivals judges them from what the back
 * end shows: arrived, lost, replaced, overtaken or no arrival at all. The cases go through `find`,
 * which sets up one pending version and one document under the key 7; tests that need the answered
 * key, other attempts or several versions call findArrivals themselves. The SENT note is shared
 * and only spread, so that no case changes it for the next. Where both stand together, `time` is
 * in milliseconds and `rowTime` in seconds.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import {
  createTable,
  field,
  loadMigrations,
  relation,
} from '#lib/storage/database/testing/test-schema';
import { findArrivals, readSentVersion } from './sent-version';

/**
 * The type decides how values compare: the REAL `hours` takes 1 and "1.0" for the same, while
 * `name` keeps "07" and "7" apart.
 */
const fields: TableField[] = [
  field('name'),
  field('hours', 'REAL'),
  field('isOpen', 'BOOLEAN'),
  field('answers', 'JSON'),
  field('photos', 'IMAGE'),
  relation('client', 'customer'),
];

/**
 * The times of the cases are chosen around these: 20_000 lies before the change, 51_000 within the
 * attempt from 50_000 to 52_000, and 90_000 after its end.
 */
const SENT = { time: 40_000, rowTime: 40, attempts: [{ sentAt: 50_000, endedAt: 52_000 }] };

beforeAll(() => void loadMigrations(createTable('01', 'customer', field('name'))));
// The configuration is static state that outlives these tests, so it is emptied again. `void`
// keeps the hook from returning the assigned value.
afterAll(() => void (StaticConfig.config = StaticConfig.getBaseEmpty()));

interface Case {
  /**
   * Left out, it is 40_000, the time the version left with. Null stays null, as a default only
   * replaces undefined, and stands for a time that nobody knows.
   */
  time?: number | null;
  /** For a document with a key. */
  webTime?: number;
  before?: DocumentRecord;
}

/** What became of a new document, or of a changed one with the key 7, which left at 50 s and was answered at 52 s. */
function find(sent: DocumentRecord, web: DocumentRecord, { time = 40_000, ...known }: Case = {}) {
  // Without `webTime` this is a new document, which has no key and can only be matched by what it
  // holds and when. A changed one needs a `webTime` above 0, so that the key stands both here and
  // in the set below.
  const pending = {
    localId: 1,
    key: known.webTime === undefined ? undefined : 7,
    webTime: known.webTime ?? null,
    before: known.before,
    sent: { ...SENT, document: sent },
  };
  const versions = new Map([[7, { document: web, time }]]);
  const keys = new Set(known.webTime ? [7] : []);
  // A version that matches nothing yields no arrival, hence undefined rather than "lost".
  return findArrivals([pending], versions, keys, fields)[0]?.outcome;
}

// The left side is as the row holds it, the right side as the back end shows it. "07" may come
// back as the number 7, which can't keep the zero, but not as the text "7". The two long numbers
// differ by 1 above 2^53 and would become equal if they were compared as numbers.
it.each([
  [{ name: 'a', hours: 1 }, { name: 'a', hours: '1.0', other: 5 }, 'arrived'],
  [{ name: 'a' }, { name: 'a', hours: null, answers: '' }, 'arrived'],
  [{ isOpen: 1, client: 5 }, { isOpen: true, client: { api_id: 5 } }, 'arrived'],
  [{ answers: '{"a":[1]}' }, { answers: { a: [1] } }, 'arrived'],
  [{ answers: '{"b":1,"a":2}' }, { answers: '{"a": 2, "b": 1}' }, 'arrived'],
  [{ answers: '{}' }, { answers: [] }, 'arrived'],
  [{ client: -1 }, { client: null }, 'arrived'],
  [{ photos: [{}] }, { photos: [{ thumb: 'a.png' }] }, 'arrived'],
  [{ name: 'a\nb ' }, { name: 'a\r\nb' }, 'arrived'],
  [{ name: 'a' }, { name: 'b' }, undefined],
  [{ name: 'a' }, { name: '' }, undefined],
  [{ name: '07' }, { name: '7' }, undefined],
  [{ name: '07' }, { name: 7 }, 'arrived'],
  [{ hours: '9007199254740993' }, { hours: '9007199254740992' }, undefined],
  [{ name: 'a', xxx_deleted: 0 }, { name: 'a', xxx_deleted: 1 }, undefined],
  [{ client: 5 }, { client: 6 }, undefined],
])('compares what was sent, %j, with %j: %s', (sent, web, outcome) => {
  expect(find(sent, web)).toBe(outcome);
});

// The contents are equal in each case, so the time alone decides.
it.each([
  { when: 'it changed', time: 40_000, outcome: 'arrived' },
  { when: 'it came in', time: 51_000, outcome: 'arrived' },
  { when: 'nobody knows', time: null, outcome: 'arrived' },
  { when: 'somebody had made it before', time: 20_000, outcome: undefined },
  { when: 'somebody made it after the request had failed', time: 90_000, outcome: undefined },
])('knows a new document again that is dated to when $when', ({ time, outcome }) => {
  expect(find({ name: 'a' }, { name: 'a' }, { time })).toBe(outcome);
});

it.each([
  { what: 'as it left', files: 1, webTime: 40_000 },
  { what: 'with a picture of somebody else', files: 2, webTime: 0 },
])('takes a new document that is there $what for the version of $webTime', ({ files, webTime }) => {
  // The sent picture has no name yet, so only the number of pictures can be compared. With two
  // there for one sent, the document is still known by its key 7, but `webTime` is 0 instead of
  // the 40_000 shown.
  const sent = { ...SENT, document: { name: 'a', photos: [{}] } };
  const photos = Array.from({ length: files }, () => ({ thumb: 'a.png' }));
  const versions = new Map([[7, { document: { name: 'a', photos }, time: 40_000 }]]);
  const pending = [{ localId: 1, key: undefined, webTime: null, sent }];
  const [arrival] = findArrivals(pending, versions, new Set(), fields);
  expect(arrival).toMatchObject({ outcome: 'arrived', key: 7, webTime });
});

// Such a note has a single `sentAt` beside the document. It must become a list of one attempt, as
// noteLeaving appends the next attempt to that list.
it('knows a version again that was noted before attempts were', () => {
  const note = JSON.stringify({ time: 4000, rowTime: 4, sentAt: 5000, document: {} });
  expect(readSentVersion(note).attempts).toEqual([{ sentAt: 5000 }]);
});

it.each([
  { what: 'its own version', time: 40_000, webTime: 40_000, files: 1, outcome: 'arrived' },
  { what: 'the version before', time: 30_000, webTime: 30_000, files: 1, outcome: 'lost' },
  {
    what: 'one with another picture',
    time: 71_000,
    webTime: 40_000,
    files: 2,
    outcome: 'replaced',
  },
  { what: 'a later one', time: 150_000, webTime: 40_000, files: 1, outcome: 'replaced' },
  { what: 'what it dated itself', time: 51_000, webTime: 40_000, files: 1, outcome: 'arrived' },
])('knows $what though only the pictures may differ', ({ time, webTime, files, outcome }) => {
  const web = { name: 'a', photos: Array.from({ length: files }, () => ({ thumb: 'a.png' })) };
  expect(find({ name: 'a', photos: [{}] }, web, { time, webTime })).toBe(outcome);
});

// The name was changed here from "a" to "b", and the request answered unless it says otherwise.
it.each([
  { when: 'others changed it before it left', web: { name: 'a', hours: 2 }, time: 20_000 },
  { when: 'others changed it right then', web: { name: 'a', hours: 2 }, time: 51_000 },
  { when: 'others dated their change as late', web: { name: 'a', hours: 2 }, time: 70_000 },
  {
    when: 'others did so before the last change, as the back end says',
    web: { name: 'a', hours: 2, xxx_crossed: [40] },
    time: 900_000,
  },
  { when: 'others knew it', web: { name: 'b', hours: 2 }, time: 51_000, outcome: 'replaced' },
  { when: 'others changed it later', web: { name: 'c' }, time: 71_000, outcome: 'replaced' },
  {
    when: 'the back end keeps the old name',
    web: { name: 'a' },
    time: 40_000,
    outcome: 'replaced',
  },
  { when: 'it does so and dates that', web: { name: 'a' }, time: 51_000, outcome: 'replaced' },
  { when: 'no answer came', web: { name: 'a', hours: 2 }, time: 51_000, isLost: true },
  {
    when: 'only others had one',
    web: { name: 'b', hours: 2 },
    time: 51_000,
    isLost: true,
    outcome: 'replaced',
  },
])('tells whose version took the place of one when $when', ({ web, time, isLost, outcome }) => {
  // A `webTime` of 40_000 equals the time of the sent version, so its answer was noted; 10_000 is
  // still that of the version before. Others who kept the name "a" and set the hours to 2 didn't
  // know of "b", which makes it overtaken. If only the old name is back and the hours are still 1,
  // it counts as replaced.
  const before = { name: 'a', hours: 1 };
  const known = { time, webTime: isLost ? 10_000 : 40_000, before };
  expect(find({ name: 'b', hours: 1 }, { hours: 1, ...web }, known)).toBe(
    outcome ?? (isLost ? 'lost' : 'overtaken'),
  );
});

it('knows that nobody has seen a change that was long on its way', () => {
  const [before, document] = ['a', 'b'].map((name) => ({ name, hours: 1 }));
  // The attempt lasts until 90_000 here, so a version of 85_000 still falls within it. It would
  // come 33 s after the end of the attempt in SENT.
  const sent = { ...SENT, attempts: [{ sentAt: 50_000, endedAt: 90_000 }], document };
  const pending = { localId: 1, key: 7, webTime: 40_000, before, sent };
  const versions = new Map([[7, { document: { name: 'a', hours: 2 }, time: 85_000 }]]);
  const [{ outcome }] = findArrivals([pending], versions, new Set([7]), fields);
  expect(outcome).toBe('overtaken');
});

it.each([
  { same: 'name', document: { name: 'b' }, web: { name: 'b', hours: 2 }, time: 51_000 },
  {
    same: 'time',
    document: { name: 'a', photos: [{}] },
    web: { name: 'a', photos: [{ thumb: 'a.png' }] },
    time: SENT.time,
  },
])('knows that a refused version never arrived, though that of others has its $same', (each) => {
  // Without attempts, neither the same name at 51_000 nor the same time of 40_000 proves an
  // arrival.
  const sent = { ...SENT, attempts: [], document: each.document };
  const pending = { localId: 1, key: 7, webTime: 10_000, before: { name: 'a' }, sent };
  const versions = new Map([[7, { document: each.web, time: each.time }]]);
  const [{ outcome }] = findArrivals([pending], versions, new Set([7]), fields);
  expect(outcome).toBe('lost');
});

// Before, there were the pictures "a" and "b". Somebody else's version has the same time.
it.each([
  { here: 'added one', sent: ['a', 'b', 'c'], web: ['b'], outcome: 'overtaken' },
  { here: 'removed one', sent: ['b'], web: ['a', 'b', 'd'], outcome: 'overtaken' },
  { here: 'changed nothing', sent: ['a', 'b'], web: ['b', 'd'], outcome: 'arrived' },
  { here: 'added one that is refused', sent: ['a', 'b', 'c'], web: ['a', 'b'], outcome: 'arrived' },
])('sees who has replaced a version that $here', ({ sent, web, outcome }) => {
  // With "c" added to "a" and "b", finding only "b" means that somebody removed "a" without
  // knowing "c": overtaken. Finding "a" and "b" unchanged means that nobody else did anything, so
  // the version arrived without "c".
  const [before, document, there] = [['a', 'b'], sent, web].map((names) => ({
    photos: names.map((picture) => ({ picture })),
  }));
  expect(find(document, there, { webTime: 40_000, before })).toBe(outcome);
});

it('takes a picture of others for none that has left without an answer', () => {
  const [before, sent, web] = [
    { name: 'a', photos: [] },
    { photos: [{}] },
    { photos: [{ thumb: 'a' }] },
  ];
  // One picture left and one is there, but the names "b" and "c" differ, so the equal number
  // proves nothing.
  const known = { time: 100_000, webTime: 10_000, before };
  expect(find({ name: 'b', ...sent }, { name: 'c', ...web }, known)).toBe('lost');
});

it('takes the pictures before for none that has left in place of one, though they are as many', () => {
  const [a, b] = ['a', 'b'].map((picture) => ({ picture }));
  const before = { photos: [a, b] };
  // The back end shows the very version before, dated 1 s before the attempt began. Two pictures
  // on both sides must not hide that.
  const known = { time: 49_000, webTime: 10_000, before };
  expect(find({ photos: [b, {}] }, before, known)).toBe('lost');
});

it('takes each document for one only', () => {
  const pending = [1, 2].map((localId) => ({
    localId,
    key: undefined,
    webTime: null,
    sent: { ...SENT, document: { name: 'a' } },
  }));
  const versions = new Map([[7, { document: { name: 'a' }, time: 40_000 }]]);
  // Both rows fit the document equally well. The first takes the key 7, and the match fails if the
  // second is answered too, since the lengths of the lists must agree.
  expect(findArrivals(pending, versions, new Set(), fields)).toMatchObject([
    { localId: 1, outcome: 'arrived', key: 7 },
  ]);
});
