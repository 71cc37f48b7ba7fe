/*
 * Runs the action `AddStoreData` with a table or an expression as its source, and looks at the
 * reports, the value in the store and what the phone keeps. `add` runs it with the fixed key
 * `chosen`; `stored` reads the store, and `kept` reads the phone's settings, where the key is
 * `1234_chosen`. The collected events show whether the display was told to update.
 */
import { TestBed } from '@angular/core/testing';
import {
  create,
  CUSTOMERS,
  events,
  openDatabase,
  run,
  useDocuments,
} from '#lib/actions/submit-form/testing/test-documents';
import { StaticDecoder } from '#lib/config-management/model/decoder/static-decoder';
import { AccessStoreService } from '#lib/storage/store/access-store.service';

const phone = useDocuments(CUSTOMERS);
// `void` keeps the spy from being returned: Vitest would take a returned function for a cleanup
// and call it after the test.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

const stored = () => TestBed.inject(AccessStoreService).getData('chosen', 'static');
const kept = () => phone.settings.get('1234_chosen');
const display = { type: 'UpdateElementsDisplay' };
const add = (values: object) => run('AddStoreData', { key: 'chosen', ...values });

describe('from a table', () => {
  beforeEach(async () => {
    await openDatabase();
    await create('customer', { name: 'Ada', api_id: 3 });
    await create('customer', { name: 'Bob', api_id: 4 });
    await create('customer', { api_id: 5 });
  });

  // Gives an expression as well, to show that the table goes first and `evalValue` is then not
  // stored.
  const find = (api_id: number, field: string) =>
    add({
      table: 'customer',
      field,
      evalValue: '"not this"',
      filters: [StaticDecoder.createClass('Filter', { key: 'api_id', value: api_id })],
    });

  // Customer 5 has the field with null in it, which is a value to store. An unknown field and an
  // unknown customer are errors and leave the key undefined.
  it.each([
    { api_id: 4, field: 'name', result: 'success', value: 'Bob' },
    { api_id: 5, field: 'name', result: 'success', value: null },
    { api_id: 4, field: 'town', result: 'error', value: undefined },
    { api_id: 9, field: 'name', result: 'error', value: undefined },
  ])('stores $field of customer $api_id: $result', async ({ api_id, field, result, value }) => {
    expect(await find(api_id, field)).toMatchObject([{ result }]);
    expect(stored()).toBe(value);
    expect(events).toEqual([display]);
  });

  // Without filters all three customers match. The table branch doesn't catch this error, so it
  // rejects before the display is told.
  it('fails when several documents match', async () => {
    await expect(add({ table: 'customer', field: 'name' })).rejects.toThrow(
      'More than one document in table (database) "customer"',
    );
    expect(events).toEqual([]);
  });
});

it('stores each value of an expression', async () => {
  const reports = await add({ evalValue: 'rxjs.of("a", "b")', saveInStorage: false });
  expect(reports).toMatchObject([{ result: 'success' }, { result: 'success' }]);
  // The second value replaces the first, and `saveInStorage: false` leaves the settings untouched.
  expect([stored(), kept()]).toEqual(['b', null]);
  expect(events).toEqual([display, display]);
});

it('keeps a secret apart', async () => {
  await add({ evalValue: '"secret"', crypted: true });
  expect([stored(), kept()]).toEqual([undefined, null]);
  expect(phone.secureStore.get('1234_chosen')).toBe('secret');

  phone.secureStore.set('other_project', 'x');
  expect(await run('DeleteCryptedData')).toMatchObject([{ result: 'success' }]);
  expect(phone.secureStore.keys()).toEqual([]);
});

// Both fail before a value arrives, so neither `store` nor the display update after it is reached.
it.each(['nobody', 'rxjs.throwError(() => "late")'])('stores nothing for %s', async (evalValue) => {
  expect(await add({ evalValue })).toMatchObject([{ result: 'error' }]);
  expect([stored(), kept(), events]).toEqual([undefined, null, []]);
});

it('reports an error when the device is full', async () => {
  vi.spyOn(phone.settings, 'set').mockImplementation(() => {
    throw new Error('full');
  });
  expect(await add({ evalValue: '1' })).toMatchObject([{ result: 'error' }]);
});

// `execute` throws before it returns an Observable, so the call itself fails and there is no
// promise to reject.
it('fails without a source', () => {
  expect(() => add({})).toThrow('evalValue or table has to be defined');
});
