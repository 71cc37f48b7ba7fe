/*
 * Runs the ManageDatabase action from expression to database: a test opens one for a user, then
 * checks the report, the names of the databases that exist and the documents that read returns.
 * The tests of the first part cover naming, the separation of users and failures; the nested group
 * fills databases under older names and checks how their documents move over. create and read work
 * in whichever database was opened last, so the order of the open, fill and create calls within a
 * test matters.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom, forkJoin } from 'rxjs';
import { ActionService } from '#lib/actions/framework/action.service';
import { createAction } from '#lib/actions/framework/testing/test-actions';
import {
  create,
  CUSTOMERS,
  openDatabase,
  read,
  run,
  useDocuments,
  VISITS,
} from '#lib/actions/submit-form/testing/test-documents';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Migration } from '#lib/documents/config-document';
import { BackButtonService } from '#lib/dynamic/navigation/back-button.service';
import { Config } from '#lib/shared/config';
import { loadMigrations } from '#lib/storage/database/testing/test-schema';
import { LogWriter } from '#variant/shared/log/log-writer';
import { platform } from '#platform';
import { SqliteDatabase } from '../../../../platform/sqlite/sqlite-database';

const phone = useDocuments(CUSTOMERS, VISITS);
// The action writes its failures to console.error, which would clutter the output of the tests
// that provoke them.
beforeEach(() => {
  vi.spyOn(console, 'error').mockReturnValue();
  setInstance('PROD');
});

/**
 * Replaces configInfo as a whole. Called without a name it leaves databaseInstanceName undefined,
 * which the action answers with an error report.
 */
function setInstance(databaseInstanceName?: string): void {
  StaticConfig.config.configInfo = { projectCode: '1234', tag: 'PROD', databaseInstanceName };
}

/**
 * The username is an expression and not a name, so a literal brings its own quotes: '"ann"'
 * evaluates to ann.
 */
const open = (username: string | null = '"ann"') => run('ManageDatabase', { username });
const success = [{ result: 'success' }];
const USERS_DATABASE = 'TA_1234_PROD_ann';

// Each run of characters outside A-Z, a-z and 0-9 becomes one underscore: " Hélène" gives _H_l_ne
// and "a__b" gives a_b. A null username and a stream without values both lead to a name without a
// user part. A stream that never ends counts with its first value, here ann.
it.each([
  ['"ab cd-2"', 'TA_1234_PROD_ab_cd_2'],
  ['" Hélène"', 'TA_1234_PROD__H_l_ne'],
  ['"a__b"', 'TA_1234_PROD_a_b'],
  [null, 'TA_1234_PROD_'],
  ['rxjs.concat(rxjs.of("ann", "bob"), rxjs.NEVER)', USERS_DATABASE],
  ['rxjs.EMPTY', 'TA_1234_PROD_'],
])('opens for the user %s the database %s', async (username, name) => {
  const log = vi.spyOn(LogWriter, 'writeLog');
  expect(await open(username)).toMatchObject(success);
  expect([phone.databases.names(), StaticConfig.currentDbName]).toEqual([[name], name]);
  expect(await create('customer', { name: 'Ada' })).toMatchObject({ xxx_id: 1 });
  // With no older database present the migration must not start, so nothing may be logged under
  // its type.
  expect(log).not.toHaveBeenCalledWith('OldDbImport', expect.anything());
});

// Names without Latin letters or digits all shrink to one underscore and would share a database.
// The first to come keeps the plain name, later ones get _2 and _3 appended, and a repeated name
// has to lead back to its own number.
it('gives each user a database that only he finds again, whatever letters his name has', async () => {
  const base = 'TA_1234_PROD__';
  // One from before databases knew their users belongs to the first who opens it.
  await openDatabase(base);
  await create('customer', { name: 'Сергей' });
  const names = ['Сергей', 'Пётр', 'Сергей'.normalize('NFD'), '.', 'Пётр', '. 2', '.'];
  const databases = [];
  for (const name of names) {
    await open(JSON.stringify(name));
    databases.push(StaticConfig.currentDbName);
    // A name is written just where the database is still empty, so a repeated user has to read
    // back what his first visit stored. The first user finds the customer created before the loop.
    if ((await read('customer')).length === 0) {
      await create('customer', { name });
    }
    // The decomposed spelling of the first name opens the database that holds the composed one,
    // hence the comparison with the normalised form.
    expect(await read('customer')).toMatchObject([{ name: name.normalize() }]);
  }
  const numbers = databases.map((name) => name?.replace(base, ''));
  // The user ". 2" formats to _2 and gets TA_1234_PROD__2, while the second user of the plain name
  // has TA_1234_PROD___2. The extra underscore keeps the two apart, because a formatted name never
  // has two underscores in a row.
  expect(numbers).toEqual(['', '_2', '', '_3', '_2', '2', '_3']);
});

// The name is evaluated before any database is looked up, so a failure there leaves no database
// behind, whether it is thrown at once or arrives through the stream.
it.each(['nobody', '5', 'rxjs.throwError(() => "late")'])(
  'opens nothing for the user %s',
  async (username) => {
    expect(await open(username)).toMatchObject([{ result: 'error' }]);
    expect(phone.databases.names()).toEqual([]);
  },
);

it('leaves the next user no way back to the pages of the one before', async () => {
  const backButton = TestBed.inject(BackButtonService);
  const pages = () => backButton.getNavigationHistory().map(({ page }) => page);
  await open('"ann"');
  ['visit', 'sign-in'].forEach((page) => backButton.saveInNavigationHistory(page, {}));
  await open('"ann"');
  // Opening the same database again keeps the history, which lists the latest page first. Opening
  // that of bob then leaves just the page he is on, sign-in.
  expect(pages()).toEqual(['sign-in', 'visit']);
  await open('"bob"');
  expect(pages()).toEqual(['sign-in']);
});

it('keeps what two runs write apart that sign in at the same time', async () => {
  const signIn = (name: string) => {
    const creation = `updateStoreService.createDocument('customer', { name: '${name}' })`;
    return TestBed.inject(ActionService).executeActions([
      createAction('ManageDatabase', { username: `'${name}'` }),
      createAction('ExecuteExpression', { expression: creation, queueOrder: 1 }),
    ]);
  };
  await open('"ann"');
  await open('"bob"');
  // forkJoin subscribes to both runs without waiting for the first to finish, so the database of
  // one can be opened while the other still has its customer to create. Each document must land
  // with its own user all the same.
  await firstValueFrom(forkJoin([signIn('ann'), signIn('bob')]));
  // Read without opening anything first: the run started last has left its database as the current
  // one.
  expect(await read('customer')).toMatchObject([{ name: 'bob' }]);
  await open('"ann"');
  expect(await read('customer')).toMatchObject([{ name: 'ann' }]);
});

it('leaves nobody in the database of the user before when his own cannot be opened', async () => {
  await open('"ann"');
  await create('customer', { name: 'Ada' });
  const refusal = vi.spyOn(phone.databases, 'open').mockRejectedValue(new Error('damaged'));
  expect(await open('"bob"')).toMatchObject([{ result: 'error' }]);
  refusal.mockRestore();
  // After the failed opening no database is current, so reading is rejected instead of showing bob
  // the customer of ann.
  await expect(read('customer')).rejects.toThrow('not instanciated');
  await open('"ann"');
  expect(await read('customer')).toHaveLength(1);
});

it('opens nothing without an instance', async () => {
  setInstance();
  expect(await open()).toMatchObject([
    { result: 'error', errorMessages: 'Error: dbInstanceName should be defined' },
  ]);
  expect(phone.databases.names()).toEqual([]);
});

describe('with older databases', () => {
  /** Makes a database in which customers and their visits have the same name. */
  async function fill(database: string, ...names: string[]): Promise<void> {
    await openDatabase(database);
    for (const name of names) {
      const { xxx_id } = await create('customer', { name });
      // The visit refers to its customer by the local id in client_localDB. A move that gives the
      // customer another local id has to rewrite this reference.
      await create('visit', { remark: name, client: -1, client_localDB: xxx_id, plan: { name } });
    }
  }

  // Reads the three names of a visit side by side; they agree when the relation and the nested
  // plan have survived the move. A visit without a customer still has a customer object, whose
  // name is null.
  const visits = async () =>
    (await read('visit')).map(({ remark, customer, plan }) => [
      remark,
      (customer as { name: string }).name,
      (plan as { name: string } | null)?.name,
    ]);

  it('has all their documents, related as before, and deletes them', async () => {
    // Both databases number their customers from 1, so the ids collide. Main is moved first: Ada
    // and Bob keep 1 and 2, while Cid and Dan go from 1 and 2 to 3 and 4.
    await fill('Main', 'Ada', 'Bob');
    await fill('TA_1234_ann', 'Cid', 'Dan');
    const database = await platform.databases.open('TA_1234_ann');
    await database.run("UPDATE customer SET xxx_deleted = 1 WHERE name = 'Dan'");
    // No customer has the local id 99, so this visit has nothing to be related to.
    await database.run("INSERT INTO visit (remark, client_localDB) VALUES ('lost', 99)");

    expect(await open()).toMatchObject(success);
    expect(phone.databases.names()).toEqual([USERS_DATABASE]);
    const all = ['Ada', 'Bob', 'Cid', 'Dan'].map((name) => [name, name, name]);
    expect(await visits()).toEqual([...all, ['lost', null, undefined]]);
    // Deleted documents move too and keep their mark, as Dan shows.
    expect(await read('customer')).toMatchObject([{}, {}, {}, { xxx_id: 4, xxx_deleted: 1 }]);
    // The reference that led nowhere arrives as -2 in both columns. Had 99 been kept, a later
    // customer with that local id would be taken for the one of this visit.
    expect((await read('visit'))[4]).toMatchObject({ client: -2, client_localDB: -2 });
  });

  it('tells each step', async () => {
    await openDatabase('Main');
    await create('customer', { name: 'Ada' });
    const log = vi.spyOn(LogWriter, 'writeLog');
    const localLog = vi.spyOn(LogWriter, 'writeLocalLog');
    await open();
    const messages = [
      'Table Main exist, start Migrating tables',
      'getting all docs from customer done (1)',
      'getting all docs from visit done (0)',
      'writing all docs done {"result":"success","message":"","rows":1}',
      'writing all docs done {"result":"success","message":"","rows":0}',
      'migrateFromOldDBName done',
    ];
    // Both logs get the same messages in the same order: a count for each table read, then a
    // report for each table written, even with no rows.
    for (const { mock } of [log, localLog]) {
      const imports = mock.calls.filter(([type]) => type === 'OldDbImport');
      expect(imports.map(([, message]) => message)).toEqual(messages);
    }
    expect(phone.device.toasts).toEqual(
      Config.IS_WEB ? [] : messages.map((text) => ({ text, milliseconds: 4000 })),
    );
  });

  it('has more documents than a browser inserts at once', async () => {
    await openDatabase('Main');
    const database = await platform.databases.open('Main');
    // The recursive query counts from 1 and the LIMIT ends it, so SQLite makes the 15001 rows
    // itself instead of receiving them one by one.
    await database.run(`WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers LIMIT 15001)
      INSERT INTO customer (xxx_table, xxx_deleted, name) SELECT 'customer', 0, n FROM numbers`);
    expect(await open()).toMatchObject(success);
    expect(await read('customer')).toHaveLength(15001);
  });

  // In both cases the copy is complete when the clean-up fails. The next start meets the older
  // database again and must not add its documents a second time.
  it.each([
    { name: 'emptied', refuse: () => refuseDrops() },
    {
      name: 'deleted',
      // Here the tables are already dropped and the removal alone fails, so the next start finds
      // no documents and just tries the removal again.
      refuse: () => vi.spyOn(phone.databases, 'remove').mockRejectedValue('open'),
    },
  ])('adds nothing when the older database could not be $name', async ({ refuse }) => {
    await fill('Main', 'Ada');
    const refusal = refuse();
    await open();
    refusal.mockRestore();
    expect(phone.databases.names()).toContain('Main');

    expect(await open()).toMatchObject(success);
    expect(await visits()).toEqual([['Ada', 'Ada', 'Ada']]);
    expect(phone.databases.names()).toEqual([USERS_DATABASE]);

    // A later database of the same name counts as a new one: Bob has the local id 1 there, as Ada
    // had in the first, and still has to be added.
    await fill('Main', 'Bob');
    await open();
    expect(await visits()).toHaveLength(2);
  });

  function refuseDrops() {
    // Taken before the spy replaces it, so that other transactions can still reach the real
    // method. The mock is a function and not an arrow because it needs the database as its this.
    const { transaction } = SqliteDatabase.prototype;
    return vi.spyOn(SqliteDatabase.prototype, 'transaction').mockImplementation(function (
      this: SqliteDatabase,
      statements,
    ) {
      // dropTables puts its statements into one transaction, so looking at the first is enough.
      // The list can be empty, hence the optional access.
      const isDrop = statements[0]?.sql.startsWith('DROP');
      return isDrop ? Promise.reject(new Error('killed')) : transaction.call(this, statements);
    });
  }

  it('keeps the older database and copies nothing when a document is refused', async () => {
    await fill('Main', 'Ada', 'Bob');
    await openDatabase(USERS_DATABASE);
    const database = await platform.databases.open(USERS_DATABASE);
    // RAISE(IGNORE) skips the row without an SQL error, so the copy has to notice by itself that a
    // document is missing.
    await database.run(`CREATE TRIGGER refuse BEFORE INSERT ON visit WHEN new.remark = 'Bob'
      BEGIN SELECT RAISE(IGNORE); END`);
    expect(await open()).toMatchObject([{ result: 'error' }]);
    expect(phone.databases.names()).toContain('Main');
    // The customers were not refused, yet none may stay: a move succeeds for all tables or changes
    // nothing.
    expect(await database.select('SELECT name FROM customer')).toEqual([]);

    await database.run('DROP TRIGGER refuse');
    expect(await open()).toMatchObject(success);
    expect(await visits()).toHaveLength(2);
  });

  it('finds a column under its new name', async () => {
    await fill('Main', 'Ada');
    const renaming: Migration = {
      id: '03',
      type: 'updateColumn',
      tableName: 'customer',
      fields: [{ name: 'title', oldName: 'name', type: 'TEXT' }],
    };
    // Loaded after Main was filled, so Main still has the column name and the move has to rename
    // it before it reads.
    loadMigrations(CUSTOMERS, VISITS, renaming);
    setInstance('PROD');
    await open();
    expect(await read('customer')).toMatchObject([{ title: 'Ada' }]);
  });

  it('leaves the documents of other projects and users', async () => {
    await fill('Main', 'Ada');
    const main = await platform.databases.open('Main');
    // The loaded project has no table site, so it counts as belonging to another project and keeps
    // Main from being deleted.
    await main.run("CREATE TABLE site AS SELECT 'north' AS name");
    await open();
    expect(await visits()).toHaveLength(1);
    // "PROD.ann" formats to PROD_ann, whose older name would be TA_1234_PROD_ann. That is the
    // present database of ann, so nothing may be moved out of it.
    expect(await open('"PROD.ann"')).toMatchObject(success);
    expect(await visits()).toEqual([]);
    expect(await main.select('SELECT name FROM site')).toEqual([{ name: 'north' }]);

    await open();
    expect(await visits()).toHaveLength(1);
  });
});
