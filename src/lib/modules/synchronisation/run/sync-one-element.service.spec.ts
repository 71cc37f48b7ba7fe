/*
 * Synchronises one document against a back end that the tests control, and checks which rows
 * arrive there, which keys come back and which requests were made. The action receives the
 * document as JSON text, so a test creates or reads a row and hands it over through `one`. The
 * last test leaves that mode and runs tables with `globalSync`, which ask with the time of their
 * last update and are replaced as a whole.
 */
import {
  create,
  CUSTOMERS,
  openDatabase,
  read,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import {
  synchronize,
  table,
  useSynchronisation,
} from '#lib/synchronisation/testing/test-synchronisation';

const backEnd = useSynchronisation(CUSTOMERS, VISITS);

beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

const one = (tables: object[], document: object | null) =>
  synchronize(tables, {
    syncOneElement: true,
    oneElementPath: JSON.stringify(document),
  });

it('sends one document with the new one that it relates to, and nothing else', async () => {
  const customer = await create('customer', { name: 'Bakery' });
  await create('customer', { name: 'School' });
  const visit = await create('visit', { client: -1, client_localDB: customer.xxx_id });
  await create('visit', { remark: 'later' });
  // A related table takes part though it is disabled, as long as it is listed.
  const tables = [table('customer', { enabled: false }), table('visit')];
  expect(await one(tables, visit)).toMatchObject({ result: 'success' });
  expect(backEnd.tables.all('customer')).toMatchObject([{ name: 'Bakery' }]);
  expect(backEnd.tables.all('visit')).toMatchObject([{ client: 1 }]);
  // The later visit keeps -1, as it was not selected.
  expect(await read('visit')).toMatchObject([{ api_id: 1, client: 1 }, { api_id: -1 }]);

  // Empties the list of requests, so that the check below sees those of the second run alone.
  await backEnd.takeRequests();
  const [sent] = await read('visit');
  // The stored visit now has `client: 1`, so no related document counts as new and the customer
  // table isn't even asked for.
  expect(await one(tables, sent)).toMatchObject({ result: 'success' });
  expect((await backEnd.takeRequests()).map(({ url }) => url)).toEqual([
    '/back-end/test/visit/documents',
  ]);
});

it('fails without a document, and for one whose table is not listed', async () => {
  // `null` becomes the text "null", which names no document.
  expect(await one([table('visit')], null)).toMatchObject({ result: 'error' });
  const visit = await create('visit', {});
  const { errorMessages } = await one([table('customer')], visit);
  expect(errorMessages).toEqual([
    'No data downloaded for table visit, maybe your need to add the table in sync',
  ]);
  expect(backEnd.tables.all('visit')).toEqual([]);
});

describe('a table that mirrors that of the back end', () => {
  const MIRROR = [table('customer', { globalSync: true })];

  it('is replaced as a whole when the back end has something newer', async () => {
    // Its clock is an hour behind, and unknown again after a restart.
    backEnd.clockLead = -3600;
    backEnd.tables.insert('customer', { name: 'Bakery' });
    await create('customer', { name: 'own' });
    await synchronize(MIRROR);
    expect(await read('customer')).toMatchObject([{ api_id: 1, name: 'Bakery' }]);
    await backEnd.takeRequests();

    await synchronize(MIRROR);
    const [{ xxx_last_update }] = backEnd.tables.all('customer');
    expect((await backEnd.takeRequests()).map(({ url }) => url)).toEqual([
      `/back-end/test/customer/documents?global_update=true&local_document_update=${xxx_last_update}`,
    ]);
    expect(await read('customer')).toMatchObject([{ name: 'Bakery' }]);

    // Nine seconds past the version that the device knows is enough to count as newer.
    backEnd.tables.insert('customer', {
      name: 'School',
      xxx_last_update: Number(xxx_last_update) + 9,
    });
    await synchronize(MIRROR);
    expect(await read('customer')).toMatchObject([{ name: 'School' }, { name: 'Bakery' }]);
    // An empty database must get both rows, not the answer that nothing is newer.
    await openDatabase('other');
    await synchronize(MIRROR);
    expect(await read('customer')).toHaveLength(2);
  });
});
