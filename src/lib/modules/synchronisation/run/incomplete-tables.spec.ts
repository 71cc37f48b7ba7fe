/*
 * Checks which tables the toasts name when a synchronisation leaves something out, and that the
 * other tables are exchanged all the same. The tests create or change local rows, synchronise with
 * a back end whose answers can be played, and compare toasts and rows. A text with "again" stands
 * for failures that may pass, one with "partly" for lasting ones.
 */
import { TestBed } from '@angular/core/testing';
import { TranslateService } from '@ngx-translate/core';
import { create, CUSTOMERS, read, VISITS } from '#lib/actions/submit-form/testing/test-documents';
import { createTable, field, relation } from '#lib/storage/database/testing/test-schema';
import {
  synchronize,
  table,
  useSynchronisation,
} from '#lib/synchronisation/testing/test-synchronisation';
import { platform } from '#platform';
import type { TestDevice } from '../../../../platform/testing/test-device';

/** Nobody has given it a column for the key. */
const SHELVES = createTable('03', 'shelf', field('place'));
const PRICES = createTable(
  '04',
  'price',
  field('api_id', 'INTEGER'),
  field('amount'),
  relation('shelf', 'shelf'),
);
const backEnd = useSynchronisation(CUSTOMERS, VISITS, SHELVES, PRICES);

beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  // Only visit has a translation, so shelf and price appear in toasts under their table names.
  TestBed.inject(TranslateService).setTranslation('en', {
    sync_again: 'again: {{ tables }}',
    sync_partly: 'partly: {{ tables }}',
    visit: 'Visits',
  });
  TestBed.inject(TranslateService).use('en');
});

/**
 * The splice empties the list, so a call gives just the toasts since the one before.
 */
const takeToasts = () => (platform.device as TestDevice).toasts.splice(0).map(({ text }) => text);

it('names the tables that were not exchanged', async () => {
  const tables = [table('visit'), table('customer')];
  await create('visit', { remark: 'done' });
  await backEnd.play({ path: '/back-end/test/visit/documents', lostReply: 'half' });
  expect(await synchronize(tables)).toMatchObject({ result: 'success' });
  expect(takeToasts()).toEqual(['again: Visits']);
  await backEnd.play();
  await synchronize(tables);
  expect(takeToasts()).toEqual([]);
  // Sending again after the lost reply must not leave a second row.
  expect(backEnd.tables.all('visit')).toHaveLength(1);
});

it('names once the table of a changed document that the back end does not show', async () => {
  await create('visit', { remark: 'a' });
  await synchronize([table('visit')]);
  await (await platform.databases.open('project')).run(`UPDATE visit SET remark = 'b'`);
  await backEnd.play({ method: 'GET', text: JSON.stringify({ documents: [] }) });
  // The second run meets the same state, but the user has already been told.
  for (const toasts of [['partly: Visits'], []]) {
    await synchronize([table('visit')]);
    expect(takeToasts()).toEqual(toasts);
  }
  expect(await read('visit')).toMatchObject([{ remark: 'b' }]);
  expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'a' }]);
});

it('exchanges the other tables when one has no key, or is only fetched', async () => {
  // Without addresses for post and put, price can be fetched but not sent. That is no failure
  // until a local row waits to be sent.
  const fetchedOnly = { name: 'price', pullSuffix: 'price/documents' };
  const tables = [fetchedOnly, table('shelf'), table('visit')];
  backEnd.tables.insert('price', { amount: '5' });
  await create('shelf', { place: 'cellar' });
  await synchronize(tables);
  expect(await read('price')).toMatchObject([{ amount: '5' }]);
  expect(takeToasts()).toEqual(['partly: shelf']);

  await (await platform.databases.open('project')).run(`UPDATE price SET amount = '6'`);
  await create('price', { amount: '7' });
  await create('visit', { remark: 'a' });
  expect(await synchronize(tables)).toMatchObject({ result: 'success' });
  // Now price has a changed row and a new one with nowhere to go, so it joins shelf in one toast.
  expect(takeToasts()).toEqual(['partly: shelf, price']);
  expect(backEnd.tables.all('visit')).toHaveLength(1);
  expect(backEnd.tables.all('price')).toMatchObject([{ amount: '5' }]);
});
