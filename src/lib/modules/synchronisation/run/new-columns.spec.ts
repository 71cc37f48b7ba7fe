/*
 * Checks that no text is lost or overwritten when the device and the back end know different
 * columns of a table. A test starts the application with some migrations, synchronises, often
 * starts it again with others, and compares the rows of both sides. The local rows have to outlive
 * these starts, as the tests are about what another version left behind. Rows of the back end are
 * dated 500 seconds back, so that a change made on the device is the later one.
 */
import { firstValueFrom } from 'rxjs';
import {
  CUSTOMERS,
  openDatabase,
  read,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Migration } from '#lib/documents/config-document';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import { createTable, field } from '#lib/storage/database/testing/test-schema';
import {
  synchronize,
  table,
  useSynchronisation,
} from '#lib/synchronisation/testing/test-synchronisation';

const ADD_TOWN: Migration = {
  id: '03',
  type: 'addColumn',
  tableName: 'visit',
  fields: [field('town')],
};
/**
 * Here the town stands in the migration that creates the table and not in one of its own, so no
 * added migration announces the column.
 */
const EDITED_VISITS = createTable('02', 'visit', ...(VISITS.fields ?? []), field('town'));
/**
 * Where this has run, the text that was called remark is called comment.
 */
const RENAME: Migration = {
  id: '04',
  type: 'updateColumn',
  tableName: 'visit',
  fields: [{ ...field('comment'), oldName: 'remark' }],
};
const TABLES = [table('visit'), table('customer')];
/**
 * The back end has the town from the beginning, whichever migrations the device starts with, until
 * follow gives it others.
 */
const backEnd = useSynchronisation(CUSTOMERS, VISITS, ADD_TOWN);

/** Starts the application with another version of the project. */
function start(...migrations: Migration[]): Promise<unknown> {
  // This has to be in place before the database is opened, so that its columns can follow the new
  // list.
  StaticConfig.globalConfigDecoded.databaseManager = new DatabaseManager({
    migrations: Object.fromEntries(migrations.map((migration) => [migration.id, migration])),
  });
  return openDatabase('older');
}

const changeRemark = () => changeVisit({ remark: 'b' });

async function changeVisit(values: object): Promise<void> {
  const [visit] = await read('visit');
  // The date is in whole seconds, like those of the back end's rows. The values not given are
  // copied from the stored row, and the store gets the row before and after the change.
  const changed = { ...visit, ...values, xxx_last_update: Math.round(Date.now() / 1000) };
  const store = StaticServiceAccessor.getService('updateStoreService');
  await firstValueFrom(store.changeDocument(visit, changed));
}

it.each([
  { what: 'new', migrations: [VISITS, ADD_TOWN], isChangedFirst: false },
  { what: 'new, after a form', migrations: [VISITS, ADD_TOWN], isChangedFirst: true },
  { what: 'added to an old migration', migrations: [EDITED_VISITS], isChangedFirst: true },
])('fetches what others keep in a column that is $what', async ({ migrations, isChangedFirst }) => {
  await start(CUSTOMERS, VISITS);
  const xxx_last_update = Math.round(Date.now() / 1000) - 500;
  backEnd.tables.insert('visit', { remark: 'a', town: 'Lyon', xxx_last_update });
  await synchronize(TABLES);
  await start(CUSTOMERS, ...migrations);
  // When the change comes first, the local row is newer than that of the back end but has no town
  // yet. Sent as it is, it could empty the town there, so Lyon has to be fetched and merged with
  // the new remark.
  if (!isChangedFirst) {
    await synchronize(TABLES);
  }
  await changeRemark();
  await synchronize(TABLES);
  const merged = [{ remark: 'b', town: 'Lyon' }];
  expect(await read('visit')).toMatchObject(merged);
  expect(backEnd.tables.all('visit')).toMatchObject(merged);
});

it('leaves alone what others keep in a column that this device does not know yet', async () => {
  await start(CUSTOMERS, VISITS);
  const xxx_last_update = Math.round(Date.now() / 1000) - 500;
  backEnd.tables.insert('visit', { remark: 'a', town: 'Lyon', xxx_last_update });
  await synchronize(TABLES);
  await changeRemark();
  await synchronize(TABLES);
  // The device has no town to send, and that must not count as an empty one.
  expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'b', town: 'Lyon' }]);
});

it('fetches what others had written before the back end named the column', async () => {
  await start(CUSTOMERS, VISITS, ADD_TOWN);
  const visit = { remark: 'a', xxx_last_update: Math.round(Date.now() / 1000) - 500 };
  // The played answer lists the keys 1 and 2 without a town, while the rows inserted next do hold
  // one. The device must not take the missing name for an empty value for good.
  const documents = [1, 2].map((api_id) => ({ ...visit, api_id }));
  documents.forEach(() => backEnd.tables.insert('visit', { ...visit, town: 'Lyon' }));
  const text = JSON.stringify({ documents });
  await backEnd.play({ method: 'GET', path: '/back-end/test/visit', text });
  await synchronize(TABLES);
  await backEnd.play();
  // One document that is synchronised alone speaks for no other.
  const [first] = await read('visit');
  await synchronize(TABLES, { syncOneElement: true, oneElementPath: JSON.stringify(first) });
  // The rows are as old as in the first run, so their dates give no reason to fetch them again.
  // The second document still has to get its town.
  await synchronize(TABLES);
  const complete = { remark: 'a', town: 'Lyon' };
  expect(await read('visit')).toMatchObject([complete, complete]);
});

it.each(['before the column came', 'until it came'])(
  'sends what waited for a column though the back end did not show the document %s',
  async (when) => {
    await start(CUSTOMERS, VISITS, ADD_TOWN);
    const visit = { remark: 'a', xxx_last_update: Math.round(Date.now() / 1000) - 500 };
    const api_id = backEnd.tables.insert('visit', visit);
    const tables = [table('visit', { deleteMissingElements: true })];
    // A run gets just these documents as the answer to its GET, and none of them names a town. The
    // typed one therefore has to wait on the device.
    const synchronizeWith = async (...documents: object[]) => {
      const text = JSON.stringify({ documents });
      await backEnd.play(
        { method: 'GET', path: '/back-end/test/visit', text },
        { method: 'POST', text: '{}' },
      );
      await synchronize(tables);
    };
    await synchronizeWith({ ...visit, api_id });
    await changeVisit({ town: 'Lyon' });
    await synchronizeWith({ ...visit, api_id });
    const [{ xxx_last_update }] = await read('visit');
    await synchronizeWith({ remark: 'of a colleague', xxx_last_update, api_id: api_id + 1 });
    // The document was missing from the answer, so its row is marked as deleted, but the row stays
    // and with it the town that waits. The other row is the colleague's.
    expect(await read('visit')).toMatchObject([{ xxx_deleted: 1 }, {}]);
    if (when === 'before the column came') {
      await synchronizeWith({ remark: 'a', xxx_last_update, api_id });
    }
    // The back end's row takes the date read from the local one, so the town has to go out because
    // it was waiting and not because the device is newer.
    backEnd.tables.update('visit', api_id, { xxx_last_update });
    await backEnd.play();
    await synchronize(tables);
    expect(backEnd.tables.all('visit')).toMatchObject([{ remark: 'a', town: 'Lyon' }]);
  },
);

it('takes over what this device writes into a column that has another name by now', async () => {
  await start(CUSTOMERS, VISITS);
  const xxx_last_update = Math.round(Date.now() / 1000) - 500;
  backEnd.tables.insert('visit', { remark: 'a', xxx_last_update });
  // From here on the back end calls the text comment, while the device goes on reading and writing
  // remark until it is started with the new name.
  backEnd.tables.follow({ migrations: { VISITS, CUSTOMERS, ADD_TOWN, RENAME } });
  await synchronize(TABLES);
  expect(await read('visit')).toMatchObject([{ remark: 'a' }]);
  await changeRemark();
  await synchronize(TABLES);
  expect(backEnd.tables.all('visit')).toMatchObject([{ comment: 'b' }]);
  await start(CUSTOMERS, VISITS, ADD_TOWN, RENAME);
  await synchronize(TABLES);
  expect(await read('visit')).toMatchObject([{ comment: 'b' }]);
});

it('sends nothing old from a column that only a newer version of the project has', async () => {
  const [newest, older] = [
    [CUSTOMERS, VISITS, ADD_TOWN, RENAME],
    [CUSTOMERS, VISITS, ADD_TOWN],
  ];
  backEnd.tables.follow({ migrations: { VISITS, CUSTOMERS, ADD_TOWN, RENAME } });
  const xxx_last_update = Math.round(Date.now() / 1000) - 500;
  const key = backEnd.tables.insert('visit', { comment: 'a', xxx_last_update });
  await start(...newest);
  await synchronize(TABLES);
  await start(...older);
  await synchronize(TABLES);
  // The device last saw "a" in this column. If it sent that along with the town, the colleague's
  // text would be gone.
  backEnd.tables.update('visit', key, { comment: 'of a colleague' });
  await changeVisit({ town: 'Lyon' });
  await synchronize(TABLES);
  const merged = { comment: 'of a colleague', town: 'Lyon' };
  expect(backEnd.tables.all('visit')).toMatchObject([merged]);
});

it('sends what was typed into such a column before the older version came back', async () => {
  backEnd.tables.follow({ migrations: { VISITS, CUSTOMERS, ADD_TOWN, RENAME } });
  const xxx_last_update = Math.round(Date.now() / 1000) - 500;
  backEnd.tables.insert('visit', { comment: 'a', xxx_last_update });
  await start(CUSTOMERS, VISITS, ADD_TOWN, RENAME);
  await synchronize(TABLES);
  await changeVisit({ comment: 'b' });
  // The "b" was not sent before this start, and the older version has no column named comment. It
  // is still something the user typed, unlike a value that was merely fetched, so it must go out.
  await start(CUSTOMERS, VISITS, ADD_TOWN);
  await synchronize(TABLES);
  expect(backEnd.tables.all('visit')).toMatchObject([{ comment: 'b' }]);
});

it('leaves what a colleague has written in a column that gets another name here', async () => {
  const xxx_last_update = Math.round(Date.now() / 1000) - 500;
  const key = backEnd.tables.insert('visit', { remark: 'a', xxx_last_update });
  await start(CUSTOMERS, VISITS, ADD_TOWN);
  await synchronize(TABLES);
  backEnd.tables.follow({ migrations: { VISITS, CUSTOMERS, ADD_TOWN, RENAME } });
  backEnd.tables.update('visit', key, { comment: 'of a colleague' });
  await changeVisit({ town: 'Lyon' });
  // The new name turns the local remark "a" into a comment "a". Nobody typed that, so it has to
  // yield to the colleague's text, while the town that was typed is sent.
  await start(CUSTOMERS, VISITS, ADD_TOWN, RENAME);
  await synchronize(TABLES);
  const merged = [{ comment: 'of a colleague', town: 'Lyon' }];
  expect(backEnd.tables.all('visit')).toMatchObject(merged);
  expect(await read('visit')).toMatchObject(merged);
});

it.each([{ isExchanged: false }, { isExchanged: true }])(
  'sends what was typed under the old name while an older version was back: $isExchanged',
  async ({ isExchanged }) => {
    backEnd.tables.follow({ migrations: { VISITS, CUSTOMERS, ADD_TOWN, RENAME } });
    const xxx_last_update = Math.round(Date.now() / 1000) - 500;
    backEnd.tables.insert('visit', { comment: 'a', town: 'Lille', xxx_last_update });
    await start(CUSTOMERS, VISITS, ADD_TOWN, RENAME);
    await synchronize(TABLES);
    await start(CUSTOMERS, VISITS, ADD_TOWN);
    await changeRemark();
    // The text typed as remark either reaches the back end from the older version or waits until
    // the newer one is back. Both ways must end with "b" under comment, in place of the "a"
    // fetched earlier.
    if (isExchanged) {
      await synchronize(TABLES);
    }
    await start(CUSTOMERS, VISITS, ADD_TOWN, RENAME);
    await synchronize(TABLES);
    const visits = [{ comment: 'b', town: 'Lille' }];
    expect(backEnd.tables.all('visit')).toMatchObject(visits);
    expect(await read('visit')).toMatchObject(visits);
    // Later changes leave it alone.
    await changeVisit({ town: 'Lyon' });
    await synchronize(TABLES);
    expect(backEnd.tables.all('visit')).toMatchObject([{ comment: 'b', town: 'Lyon' }]);
  },
);
