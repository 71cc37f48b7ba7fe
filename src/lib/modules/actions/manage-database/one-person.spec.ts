/*
 * Follows one person whose documents lie in two databases, opened as lea and as lea@works, until
 * both have become one. The test synchronises each database, then makes changes that the back end
 * does not have yet, and saves a sign-in that ties the two names together. Opening lea after that
 * has to merge the second database into the first, and a last synchronisation shows that the back
 * end receives nothing twice.
 */
import { firstValueFrom } from 'rxjs';
import {
  create,
  CUSTOMERS,
  read,
  run,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredDocument } from '#lib/documents/document-types';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import {
  synchronize,
  table,
  useSynchronisation,
} from '#lib/synchronisation/testing/test-synchronisation';
import { platform } from '#platform';

const backEnd = useSynchronisation(CUSTOMERS, VISITS);
const TABLES = [table('visit'), table('customer')];

const open = (name: string) => run('ManageDatabase', { username: `'${name}'` });

/**
 * Lays the new values over the stored document, since the store is given the whole document and
 * not just the changed fields.
 */
async function change(document: StoredDocument, values: object): Promise<void> {
  const store = StaticServiceAccessor.getService('updateStoreService');
  await firstValueFrom(store.changeDocument(document, { ...document, ...values }));
}

it('brings together what somebody has stored under two names, each document once', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  StaticConfig.config.configInfo = { projectCode: 'test', tag: 'T', databaseInstanceName: 'T' };
  await open('lea');
  const bakery = await create('customer', { name: 'Bakery' });
  await create('visit', { remark: 'Oven', client: -1, client_localDB: bakery.xxx_id });
  await create('visit', { remark: 'Door' });
  await synchronize(TABLES);

  await open('lea@works');
  await create('customer', { name: 'Mill' });
  await synchronize(TABLES);
  // Inn and Lamp come after the synchronisation, so they exist in this database alone and the
  // merge has to carry them over.
  const inn = await create('customer', { name: 'Inn' });
  await create('visit', { remark: 'Lamp', client: -1, client_localDB: inn.xxx_id });
  // Oven was created as lea and came here through the back end, so both databases hold the same
  // visit.
  const oven = (await read('visit')).find(({ remark }) => remark === 'Oven') as StoredDocument;
  await change(oven, { remark: 'Oven is hot' });

  await open('lea');
  // The first visit is Oven again, now changed in another field. The merge has to keep both
  // changes: the remark from one database and the code from the other.
  await change((await read('visit'))[0], { code: 'A1' });
  const authentication = StaticServiceAccessor.getService('authenticationService');
  // The name has a capital letter here, although the database was opened for lea@works; it still
  // has to be found.
  const user = { userName: 'Lea@works', password: 'x', id: 'lea' };
  await firstValueFrom(authentication.saveAuthenticatedUser(user));

  // A second start finds nothing more to do.
  for (const start of ['first', 'second']) {
    expect(await open('lea'), start).toMatchObject([{ result: 'success' }]);
    const visits = (await read('visit')).map(({ remark, code, customer }) => [
      remark,
      code,
      (customer as StoredDocument | null)?.name ?? null,
    ]);
    expect(visits, start).toEqual([
      ['Oven is hot', 'A1', 'Bakery'],
      ['Door', null, null],
      ['Lamp', null, 'Inn'],
    ]);
  }
  expect(platform.databases.exists('TA_test_T_lea_works')).toBe(false);
  await synchronize(TABLES);
  // Two that leave together arrive in any order.
  const sent = backEnd.tables.all('visit').map(({ remark, code }) => [remark, code]);
  expect(sent.sort()).toEqual([
    ['Door', null],
    ['Lamp', null],
    ['Oven is hot', 'A1'],
  ]);
  // Mill reached the back end from the second database before the merge, so it must not be sent
  // again from the first.
  expect(backEnd.tables.all('customer').map(({ name }) => name)).toEqual(['Bakery', 'Mill', 'Inn']);
});
