/*
 * Builds refusals for a table with fields of several kinds and compares both of their texts: the
 * one for the user, made of the document's own texts, and the one for logs, made of table and
 * local id.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredDocument } from '#lib/documents/document-types';
import { TypedSecrets } from '#lib/shared/secrets/typed-secrets';
import { createTable, field, loadMigrations } from '#lib/storage/database/testing/test-schema';
import { RefusedDocuments } from './refused-documents';

const EMPTY: StoredDocument = {
  xxx_id: 0,
  xxx_table: 'visit',
  xxx_last_update: 0,
  xxx_deleted: 0,
};

beforeAll(() => {
  const fields = [field('number', 'INTEGER'), field('pin'), field('photos', 'IMAGE')];
  loadMigrations(createTable('01', 'visit', ...fields, field('work'), field('place')));
  TypedSecrets.add('pin', '1234');
});
afterAll(() => {
  StaticConfig.config = StaticConfig.getBaseEmpty();
  TypedSecrets.forget();
});

// The number, the empty work, the secret pin and the photos are passed over. Nine repeats make 45
// characters, and the cut at 40 leaves eight. Without a text, table and id stand in.
it.each([
  [{ number: 5, work: '', place: 'Lille' }, '"Lille"'],
  [{ pin: '1234', photos: '[]', work: 'Oven', place: 'Lille' }, '"Oven, Lille"'],
  [{ work: 'Oven '.repeat(9) }, `"${'Oven '.repeat(8)}"`],
  [{ number: 5 }, 'visit 0'],
])('calls the document %j %s', (values, name) => {
  const refused = new RefusedDocuments([{ ...EMPTY, ...values }], { status: 400 });
  expect(refused.messageForUser).toBe(`The back end refuses ${name} (400)`);
});

it('names a few of many', () => {
  // Ids 0 to 6: five are named, and 7 - 5 = 2 are counted.
  const documents = Array.from({ length: 7 }, (_, xxx_id) => ({ ...EMPTY, xxx_id }));
  const { message } = new RefusedDocuments(documents, { status: 413 });
  expect(message).toMatch(/^The back end refuses visit 0, .*visit 4 and 2 more \(413\)$/);
});
