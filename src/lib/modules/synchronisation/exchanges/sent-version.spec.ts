import { StaticConfig } from '#lib/config-management/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import {
  createTable,
  field,
  loadMigrations,
  relation,
} from '#lib/storage/database/testing/test-schema';
import { findArrivals } from './sent-version';

const fields: TableField[] = [
  field('name'),
  field('hours', 'REAL'),
  field('isOpen', 'BOOLEAN'),
  field('answers', 'JSON'),
  field('photos', 'IMAGE'),
  relation('client', 'customer'),
];

beforeAll(() => void loadMigrations(createTable('01', 'customer', field('name'))));
afterAll(() => void (StaticConfig.config = StaticConfig.getBaseEmpty()));

/** What became of a new document, or of a changed one with the key 7, which left at 5000. */
function find(sent: DocumentRecord, web: DocumentRecord, time: number | null, webTime?: number) {
  const pending = {
    localId: 1,
    key: webTime === undefined ? undefined : 7,
    webTime: webTime ?? null,
    sent: { time: 4000, rowTime: 4, sentAt: 5000, document: sent },
  };
  const versions = new Map([[7, { document: web, time }]]);
  const [{ outcome }] = findArrivals([pending], versions, new Set(webTime ? [7] : []), fields);
  return outcome;
}

it.each([
  [{ name: 'a', hours: 1 }, { name: 'a', hours: '1.0', other: 5 }, 'arrived'],
  [{ name: 'a' }, { name: 'a', hours: null, answers: '' }, 'arrived'],
  [{ isOpen: 1, client: 5 }, { isOpen: true, client: { api_id: 5 } }, 'arrived'],
  [{ answers: '{"a":[1]}' }, { answers: { a: [1] } }, 'arrived'],
  [{ client: -1 }, { client: null }, 'arrived'],
  [{ photos: [{}] }, { photos: [{ thumb: 'a.png' }] }, 'arrived'],
  [{ name: 'a' }, { name: 'b' }, 'lost'],
  [{ name: 'a' }, { name: '' }, 'lost'],
  [{ name: 'a', xxx_deleted: 0 }, { name: 'a', xxx_deleted: 1 }, 'lost'],
  [{ client: 5 }, { client: 6 }, 'lost'],
])('compares what was sent, %j, with %j: %s', (sent, web, outcome) => {
  expect(find(sent, web, 4000)).toBe(outcome);
});

it.each([
  { when: 'it changed', time: 4000, outcome: 'arrived' },
  { when: 'it came in', time: 5500, outcome: 'arrived' },
  { when: 'nobody knows', time: null, outcome: 'arrived' },
  { when: 'somebody else made it', time: 3000, outcome: 'lost' },
])('knows a new document again that is dated to when $when', ({ time, outcome }) => {
  expect(find({ name: 'a' }, { name: 'a' }, time)).toBe(outcome);
});

it('tells a change that was replaced from one that never arrived', () => {
  expect(find({ name: 'a' }, { name: 'b' }, 4000, 4000)).toBe('replaced');
  expect(find({ name: 'a' }, { name: 'b' }, 3000, 3000)).toBe('lost');
});

it.each([
  { what: 'its own version', time: 4000, webTime: 4000, files: 1, outcome: 'arrived' },
  { what: 'the version before', time: 3000, webTime: 3000, files: 1, outcome: 'lost' },
  { what: 'one with another picture', time: 35_000, webTime: 4000, files: 2, outcome: 'replaced' },
  { what: 'a later one', time: 95_000, webTime: 4000, files: 1, outcome: 'replaced' },
  { what: 'what it dated itself', time: 5500, webTime: 4000, files: 1, outcome: 'arrived' },
])('knows $what though only the pictures may differ', ({ time, webTime, files, outcome }) => {
  const web = { name: 'a', photos: Array.from({ length: files }, () => ({ thumb: 'a.png' })) };
  expect(find({ name: 'a', photos: [{}] }, web, time, webTime)).toBe(outcome);
});

it('takes each document for one only', () => {
  const pending = [1, 2].map((localId) => ({
    localId,
    key: undefined,
    webTime: null,
    sent: { time: 4000, rowTime: 4, sentAt: 5000, document: { name: 'a' } },
  }));
  const versions = new Map([[7, { document: { name: 'a' }, time: 4000 }]]);
  expect(findArrivals(pending, versions, new Set(), fields)).toMatchObject([
    { localId: 1, outcome: 'arrived', key: 7 },
    { localId: 2, outcome: 'lost' },
  ]);
});
