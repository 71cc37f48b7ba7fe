/*
 * Checks what the Synchronization action hands to its service. The service is a stub that records
 * the action it is given, and the tests then read the tables and the document observable from that
 * record.
 */
import { of } from 'rxjs';
import { createAction, execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { Synchronization } from './synchronization.action';

useActions();

/**
 * Set by the stub on each launch, so it has to be read after execute.
 */
let launched: Synchronization;
beforeEach(() =>
  StaticServiceAccessor.setService('syncService', {
    launch: (sync: Synchronization) => of((launched = sync)),
  }),
);

/**
 * What a plain record gets from the defaults of SyncTable when it names none of these itself.
 */
const visits = { enabled: true, globalSync: false, pullUrl: null };

// The last row gives the tables by name: the keys are dropped and the order stays, b before a.
it.each([
  [[], []],
  [[{ name: 'visit' }], [{ name: 'visit', ...visits }]],
  [{ b: { name: 'b' }, a: { name: 'a', enabled: false } }, [{ name: 'b' }, { enabled: false }]],
])('takes the tables %j', (tables, expected) => {
  execute('Synchronization', { tables });
  expect(launched.tables).toMatchObject(expected);
  expect(launched.tables.every((table) => table instanceof SyncTable)).toBe(true);
});

it('keeps tables that are pieces, also by name', () => {
  const table = createAction('SyncTable', { name: 'visit' });
  execute('Synchronization', { tables: { visit: table } });
  expect(launched.tables).toEqual([table]);
  // Equality alone would also accept a copy; this demands the same object.
  expect(launched.tables[0]).toBe(table);
});

// Nothing is executed here, so the conversion has to come from the constructor.
it('holds pieces from the start, so that a designer stores them', () => {
  const action = createAction('Synchronization', { tables: { a: { name: 'a' } } });
  const { tables } = action as Synchronization;
  expect(tables).toMatchObject([{ name: 'a', pieceName: 'SyncTable' }]);
});

it('finds its one document in the context of each execution', () => {
  const submitedDocument = { xxx_id: 1 };
  execute('Synchronization', { oneElementPath: 'submitedDocument' }, { submitedDocument });
  let document: unknown;
  // The subscription is read right after, so the value has to arrive synchronously.
  launched.obsOneElementPath?.subscribe((value) => (document = value));
  expect(document).toBe(submitedDocument);
  execute('Synchronization', { oneElementPath: '' });
  expect(launched.obsOneElementPath).toBeUndefined();
});
