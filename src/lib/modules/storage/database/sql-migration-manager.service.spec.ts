/*
 * Runs migrations through the database service and reads the outcome back with plain SQL. Most
 * tests open the database with one set of migrations, store a document, open it again with a
 * changed set and look at what became of the document. The ids of migrations that ran are kept in
 * xxxMigrations, so the same change under another id counts as a new migration. Some tests also
 * make an xxxExchanges table, with which changes to a row are counted and its former state is kept
 * in xxxRowsBefore.
 */
import { TestBed } from '@angular/core/testing';
import { firstValueFrom } from 'rxjs';
import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Migration } from '#lib/documents/config-document';
import { SQLExecuterService } from '#variant/storage/database/sql-executer.service';
import { platform } from '#platform';
import type { SqlDatabase, SqlRow } from '#platform';
import { useTestPlatform } from '../../../../platform/testing/test-platform';
import { DatabaseSQLService } from './database-sql.service';
import { createTable, field, loadMigrations, relation } from './testing/test-schema';

describe('migrations', () => {
  useTestPlatform();
  let database: DatabaseSQLService;

  beforeEach(() => {
    vi.spyOn(console, 'log').mockReturnValue();
    // The test of failing migrations reads the calls of this spy, so it is more than a way to keep
    // the output quiet.
    vi.spyOn(console, 'error').mockReturnValue();
    database = TestBed.inject(DatabaseSQLService);
  });
  afterEach(() => vi.restoreAllMocks());

  const customers = createTable('01', 'customer', field('api_id', 'INTEGER'));
  const visits = createTable('02', 'visit', field('remark'), relation('client', 'customer'));
  // A field goes by its new name, and oldName tells which column it takes over.
  const rename: Migration = {
    id: '04',
    type: 'updateColumn',
    tableName: 'visit',
    fields: [{ name: 'comment', type: 'TEXT', oldName: 'remark' }],
  };

  // Plays one start with the given set. The result has an entry for each migration that was still
  // due, null for a disabled one, and is empty when there was nothing to do.
  function open(...migrations: Migration[]): Promise<unknown[]> {
    loadMigrations(...migrations);
    return firstValueFrom(database.initAndMigrate('project'));
  }

  // Asks the platform for the database by name, so what is read doesn't pass through the service
  // that is tested.
  async function select(sql: string): Promise<SqlRow[]> {
    return (await platform.databases.open('project')).select(sql);
  }

  async function getColumns(table: string): Promise<string[]> {
    const columns = await select(`PRAGMA table_info(${table})`);
    return columns.map(({ name, type }) => `${name} ${type}`);
  }

  it('adds and renames columns around the documents that are there', async () => {
    const addPlan: Migration = {
      id: '03',
      type: 'addColumn',
      tableName: 'visit',
      fields: [field('plan', 'JSON')],
    };
    await open(customers, visits);
    // A relation takes two columns, client and client_localDB. Their values and the time of the
    // last update must come through the changes as they are.
    const visit = { remark: 'late', client: 12, client_localDB: 7, xxx_last_update: 99 };
    await firstValueFrom(database.createDocument('customer', {}));
    // The visit is stored second, so finding it under xxx_id 2 later shows that local ids survive,
    // too.
    await firstValueFrom(database.createDocuments('visit', [{ remark: 'gone' }, visit]));

    // Of the four migrations, 01 and 02 are recorded already, which leaves two to run.
    expect(await open(customers, visits, addPlan, rename)).toHaveLength(2);
    // The JSON field becomes a TEXT column, and the relation two INTEGER columns that come last,
    // even after plan was added.
    expect(await getColumns('visit')).toEqual([
      'xxx_id INTEGER',
      'xxx_table VARCHAR(50)',
      'xxx_last_update INTEGER',
      'xxx_deleted INTEGER',
      'plan TEXT',
      'comment TEXT',
      'client INTEGER',
      'client_localDB INTEGER',
    ]);
    expect(await select('SELECT * FROM visit WHERE xxx_id = 2')).toEqual([
      {
        xxx_id: 2,
        xxx_table: 'visit',
        xxx_last_update: 99,
        xxx_deleted: 0,
        plan: null,
        comment: 'late',
        client: 12,
        client_localDB: 7,
      },
    ]);
    expect(await select('SELECT id FROM xxxMigrations')).toHaveLength(4);
    expect(await open(customers, visits, addPlan, rename)).toEqual([]);
  });

  it('adds what all tables have by now to one that was made before', async () => {
    const connection = await platform.databases.open('project');
    // This table lacks xxx_table, xxx_last_update and xxx_deleted, and no migration is recorded
    // for it.
    await connection.run('CREATE TABLE customer (xxx_id INTEGER PRIMARY KEY, api_id INTEGER)');
    await connection.run('INSERT INTO customer (api_id) VALUES (57)');
    loadMigrations(customers);
    // Initializing alone has to add the missing columns: initAndMigrate isn't called. The old row
    // gets the name of its table and zeros for the other two.
    await firstValueFrom(database.initializeDataBase('project'));
    const isKnown = [{ key: 'api_id', value: 57 }];
    expect(await firstValueFrom(database.getDocument('customer', isKnown, {}))).toEqual({
      xxx_id: 1,
      xxx_table: 'customer',
      xxx_last_update: 0,
      xxx_deleted: 0,
      api_id: 57,
    });
  });

  it('says which configured columns no migration makes', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const tables = {
      customer: { name: 'customer', fields: [field('api_id'), field('forgotten')] },
    };
    // The tables are configured with two fields, while the only migration makes api_id.
    const databaseManager = new DatabaseManager({ tables, migrations: { '01': customers } });
    StaticConfig.config.globalConfigDecoded = { databaseManager } as ProjectGlobalConfig;
    await firstValueFrom(database.initAndMigrate('project'));
    // The second run must stay silent: the expectation below allows one warning for both together.
    await firstValueFrom(database.initAndMigrate('project'));
    expect(warn.mock.calls).toEqual([
      ['customer.forgotten is kept nowhere: no migration makes this column'],
    ]);
  });

  it('leaves the table alone when a statement fails, and succeeds after the repair', async () => {
    await open(customers, visits);
    await firstValueFrom(database.createDocument('visit', { remark: 'late' }));
    const before = await select('SELECT * FROM visit');
    // The table's name is taken by a view, so the copy can't be made.
    const connection = await platform.databases.open('project');
    await connection.run('CREATE VIEW visit_backup AS SELECT 1');

    await expect(open(customers, visits, rename)).rejects.toThrow('visit_backup');
    expect(await select('SELECT * FROM visit')).toEqual(before);
    // Still two ids: a rename that failed isn't recorded, so the open after the repair tries it
    // again.
    expect(await select('SELECT id FROM xxxMigrations')).toHaveLength(2);

    await connection.run('DROP VIEW visit_backup');
    await open(customers, visits, rename);
    expect(await select('SELECT comment FROM visit')).toEqual([{ comment: 'late' }]);
  });

  it('keeps the columns of a later migration when an earlier one arrives after it', async () => {
    const addTown: Migration = {
      id: '05',
      type: 'addColumn',
      tableName: 'visit',
      fields: [field('town')],
    };
    await open(customers, visits, addTown);
    await firstValueFrom(database.createDocument('visit', { remark: 'late', town: 'Lyon' }));
    // The rename has id 04 and arrives when 05 has already run. It copies the table, and the copy
    // must carry town along although a later migration made it.
    await open(customers, visits, rename, addTown);
    expect(await select('SELECT comment, town FROM visit')).toEqual([
      { comment: 'late', town: 'Lyon' },
    ]);
  });

  it('keeps what a renamed column holds when its migration is undone and made anew', async () => {
    await open(customers, visits, rename);
    await firstValueFrom(database.createDocument('visit', { comment: 'late' }));
    // The rename leaves the set as 04 and returns as 05, at a time when the column is already
    // called comment.
    await open(customers, visits, { ...rename, id: '05' });
    expect(await select('SELECT comment FROM visit')).toEqual([{ comment: 'late' }]);

    // Without the rename, documents are written to remark again. When it returns as 06, the row
    // from before and the one written in between must both show their text in comment.
    await open(customers, visits);
    await firstValueFrom(database.createDocument('visit', { remark: 'later' }));
    await open(customers, visits, { ...rename, id: '06' });
    expect(await select('SELECT comment FROM visit')).toEqual([
      { comment: 'late' },
      { comment: 'later' },
    ]);
  });

  it('keeps a column through the next migrations whose removal was disabled', async () => {
    const code = createTable('02', 'visit', field('remark'), field('code'));
    const removal: Migration = {
      id: '03',
      type: 'deleteColumn',
      tableName: 'visit',
      fields: [field('code')],
    };
    await open(customers, code, removal);
    // Same id 03, which ran as a removal before. Now that it is disabled, the table must have code
    // again, as migration 02 says.
    const kept = { ...removal, disabled: true };
    await open(customers, code, kept);
    await firstValueFrom(database.createDocument('visit', { remark: 'late', code: '7' }));
    // The rename copies the table. The copy has to include code, though a migration in the set,
    // disabled as it is, would delete it.
    await open(customers, code, kept, rename);
    expect(await select('SELECT comment, code FROM visit')).toEqual([
      { comment: 'late', code: '7' },
    ]);
  });

  // A visit table without the relation, so that addClient is what brings the two link columns.
  const plain = createTable('02', 'visit', field('remark'));
  const addClient: Migration = {
    id: '03',
    type: 'addColumn',
    tableName: 'visit',
    fields: [relation('client', 'customer')],
  };

  it('keeps the links of a relation that is taken away and added anew', async () => {
    await open(customers, plain, addClient);
    await firstValueFrom(database.createDocument('visit', { client: 12, client_localDB: 7 }));
    // In a single start 03 disappears and 05 adds the same relation. Dropping the columns for the
    // one before making them for the other would lose the links.
    await open(customers, plain, { ...addClient, id: '05' });
    const links = { client: 12, client_localDB: 7 };
    expect(await select('SELECT client, client_localDB FROM visit')).toEqual([links]);
  });

  it('keeps what documents hold when all migrations are made anew', async () => {
    const migrations = [customers, plain, addClient, rename];
    await open(...migrations);
    const visit = { comment: 'late', client: 12, client_localDB: 7 };
    await firstValueFrom(database.createDocument('visit', { ...visit }));
    // A 1 is put before each id, so 01 becomes 101. None of them is known then, and all four have
    // to cope with tables and columns that are already there.
    await open(...migrations.map((migration) => ({ ...migration, id: `1${migration.id}` })));
    expect(await select('SELECT comment, client, client_localDB FROM visit')).toEqual([visit]);
  });

  it('brings a new database in one go to what migrations made of an older one', async () => {
    const addTown: Migration = {
      id: '05',
      type: 'addColumn',
      tableName: 'visit',
      fields: [field('town')],
    };
    // The sql column holds the text that defines each table and index, so the comparison covers
    // column order and types as well as names.
    const readSchema = () => select('SELECT name, sql FROM sqlite_master ORDER BY name');
    const migrations = [customers, visits, rename, addTown];
    // The long way: four starts, with one migration in the first and one more in each that
    // follows.
    for (let count = 1; count <= migrations.length; count++) {
      await open(...migrations.slice(0, count));
    }
    const schema = await readSchema();
    await platform.databases.remove('project');

    const transaction = vi.spyOn(TestBed.inject(SQLExecuterService), 'executeTransaction');
    expect(await open(...migrations)).toHaveLength(migrations.length);
    expect(await readSchema()).toEqual(schema);
    const recordings = transaction.mock.calls.filter(([statements]) =>
      JSON.stringify(statements).includes('INSERT INTO xxxMigrations'),
    );
    // A single transaction writes to xxxMigrations, so the four are recorded together and not one
    // after the other.
    expect(recordings).toHaveLength(1);
  });

  const addTown = (id: string): Migration => ({
    id,
    type: 'addColumn',
    tableName: 'visit',
    fields: [field('town')],
  });
  // The visit migration as if edited after it ran: still id 02, but with town before remark and a
  // relation c where client was.
  const withTown = createTable(
    '02',
    'visit',
    field('town'),
    field('remark'),
    relation('c', 'customer'),
  );

  // The first start has the migrations in ran, the second those in now. Each name in columns must
  // be readable afterwards, or the select itself fails.
  it.each<{ what: string; ran: Migration[]; now: Migration[]; columns: string }>([
    { what: 'edited', ran: [visits], now: [withTown], columns: 'town, remark, c, c_localDB' },
    {
      what: 'edited before another one copies its table',
      ran: [visits],
      now: [withTown, rename],
      columns: 'town, comment, c, c_localDB',
    },
    {
      what: 'undone and made anew',
      ran: [visits],
      now: [{ ...withTown, id: '03' }],
      columns: 'town, remark, c, c_localDB',
    },
    {
      what: 'undone and made anew, with a column that is still there',
      ran: [visits, addTown('03')],
      now: [visits, addTown('04')],
      columns: 'town, remark',
    },
  ])('reads and keeps documents after a migration was $what', async ({ ran, now, columns }) => {
    await open(customers, ...ran);
    await firstValueFrom(database.createDocument('visit', { remark: 'late' }));
    await open(customers, ...now);
    const [visit] = await select(`SELECT ${columns} FROM visit`);
    // Columns that were added hold nothing and are filtered out. What remains must be the stored
    // text, once, whether it is in remark or in comment.
    expect(Object.values(visit).filter(Boolean)).toEqual(['late']);
  });

  it('keeps a table that has the name of a backup', async () => {
    const copies = createTable('03', 'visit_backup', field('remark'));
    await open(customers, visits, copies);
    await firstValueFrom(database.createDocument('visit_backup', { remark: 'mine' }));
    // Renaming a column of visit copies the table with the help of a backup, which must not
    // replace or remove a real table called visit_backup.
    await open(customers, visits, copies, rename);
    expect(await select('SELECT remark FROM visit_backup')).toEqual([{ remark: 'mine' }]);
  });

  it('runs a disabled migration once it is enabled, and each only once', async () => {
    const ids = async () => (await select('SELECT id FROM xxxMigrations')).map(({ id }) => id);
    // Both ids look like numbers. Read as such, 007 would turn into 7 and 1e3 into 1000, and
    // neither would be found again, so ids have to stay text.
    const first = createTable('007', 'site', field('name'));
    const second = createTable('1e3', 'area', field('name'));
    // The disabled one answers with null and isn't recorded, which is why it is still due once it
    // is enabled.
    expect(await open(first, { ...second, disabled: true })).toEqual([expect.anything(), null]);
    expect(await ids()).toEqual(['007']);
    expect(await open(first, second)).toHaveLength(1);
    expect(await open(first, second)).toEqual([]);
    expect(await ids()).toEqual(['007', '1e3']);
  });

  it('runs a text with a transaction of its own, or what none can hold, by itself and once', async () => {
    // SQLite refuses a BEGIN within a transaction, and VACUUM as well, so this text can't share
    // one with the migrations around it.
    const customSql = `BEGIN; INSERT INTO customer (api_id) VALUES (1); COMMIT; VACUUM;`;
    const own: Migration = { id: '015', type: 'customSQL', customSql };
    await open(customers, own, visits);
    await open(customers, own, visits);
    // One row after two starts: the text ran the first time and was recorded.
    expect(await select('SELECT api_id FROM customer')).toEqual([{ api_id: 1 }]);
    expect(await select('SELECT id FROM xxxMigrations')).toHaveLength(3);
  });

  // The three fail at different points: in the database, for want of a column, and because of a
  // name that must be refused before it becomes part of a statement.
  it.each<{ migration: Partial<Migration>; message: string }>([
    {
      migration: { type: 'customSQL', customSql: 'UPDATE unknown SET a = 1' },
      message: 'no such table: unknown',
    },
    {
      migration: { type: 'addColumn', tableName: 'customer', fields: [] },
      message: 'an add column migration should have at least one column',
    },
    {
      migration: { type: 'createTable', tableName: 'a (b); DROP TABLE customer; --' },
      message: `can't be the name of a table`,
    },
  ])('stops at a migration that fails: $message', async ({ migration, message }) => {
    await expect(open(customers, { id: '015', ...migration }, visits)).rejects.toThrow(message);
    expect(console.error).toHaveBeenCalledWith(
      'Error in updating schema',
      expect.stringContaining(message),
    );
    // What ran before the failure stays recorded. The failed migration isn't, and neither is
    // visits, which comes after it and was not reached.
    expect(await select('SELECT id FROM xxxMigrations')).toEqual([{ id: '01' }]);
  });

  it('indexes what documents are found by, also after a table was copied', async () => {
    const indexes = () =>
      select(`SELECT tbl_name, name FROM sqlite_master WHERE name LIKE 'xxx_index%' ORDER BY name`);
    await open(customers, visits);
    const before = await indexes();
    // The api_id and both columns of the relation have an index, while the plain field remark has
    // none.
    expect(before).toMatchObject([
      { name: 'xxx_index_customer__api_id' },
      { name: 'xxx_index_visit__client' },
      { name: 'xxx_index_visit__client_localDB' },
    ]);
    await open(customers, visits, rename);
    // SQLite drops the indexes of a table along with it, so a table that was replaced by its copy
    // needs them made again.
    expect(await indexes()).toEqual(before);
  });

  it('changes tables whose rows are watched, and watches them again', async () => {
    await open(customers, visits);
    const connection = await platform.databases.open('project');
    // The test makes this table itself and then opens the database again, so that the watching is
    // set up with the table in place.
    await connection.run(`CREATE TABLE xxxExchanges
      (tableName, localId, webTime DEFAULT 1, changes DEFAULT 0, sent)`);
    // The entry is for local id 1, which the first visit inserted further down will get.
    await connection.run(`INSERT INTO xxxExchanges (tableName, localId) VALUES ('visit', 1)`);
    await open(customers, visits);
    const customSql = 'ALTER TABLE visit DROP COLUMN remark';
    const town: Migration = { id: '05', type: 'addColumn', tableName: 'visit' };
    // One column goes through custom SQL and another comes through a migration. What watches the
    // rows must fit the table after both, or the writes below would fail or keep a wrong row.
    await open(
      customers,
      visits,
      { id: '04', type: 'customSQL', customSql },
      { ...town, fields: [field('town')] },
    );
    await connection.run(`INSERT INTO visit (town, client) VALUES ('Lyon', 7)`);
    await connection.run(`UPDATE visit SET town = 'Nice'`);
    await connection.run(`UPDATE visit SET town = 'Metz'`);
    const [{ row }] = await select('SELECT row FROM xxxRowsBefore');
    // From Lyon to Nice to Metz: the row kept is the one before the first update, not before the
    // last. Both updates are counted, the insert isn't.
    expect(JSON.parse(String(row))).toMatchObject({ town: 'Lyon', client: 7 });
    expect(await select('SELECT changes FROM xxxExchanges')).toEqual([{ changes: 2 }]);
  });

  describe('with versions of a row that are kept beside it', () => {
    const plainVisits = createTable('02', 'visit', field('remark'), field('title'));
    // Reads three versions of the one visit: as it was before it changed, as it was sent, and as
    // it is now. The first two are stored as JSON text.
    const readRow = async () => {
      const [{ row }] = await select('SELECT row FROM xxxRowsBefore');
      const [{ sent }] = await select('SELECT sent FROM xxxExchanges');
      const [visit] = await select('SELECT * FROM visit');
      return { before: JSON.parse(String(row)), sent: JSON.parse(String(sent)), visit };
    };

    /** Makes a visit that both sides held, and that has changed since. */
    async function makeVisit(): Promise<SqlDatabase> {
      await open(customers, plainVisits);
      const connection = await platform.databases.open('project');
      await connection.run(`CREATE TABLE xxxExchanges
        (tableName, localId, webTime DEFAULT 1, changes DEFAULT 0, sent, isIncomplete DEFAULT 0)`);
      await connection.run(`INSERT INTO xxxExchanges (tableName, localId) VALUES ('visit', 1)`);
      await open(customers, plainVisits);
      await connection.run(`INSERT INTO visit (remark, title) VALUES ('late', 'Roof')`);
      // From here on the kept row says Roof while the table says Attic, so the two can be told
      // apart.
      await connection.run(`UPDATE visit SET title = 'Attic'`);
      // One value is a pair and the other a plain text. A rename must change the key and leave the
      // value in either form.
      const sent = { time: 5, document: { remark: ['late', null], title: 'Attic' } };
      await connection.run('UPDATE xxxExchanges SET sent = ?', [JSON.stringify(sent)]);
      return connection;
    }

    it('renames the column there, too', async () => {
      await makeVisit();
      await open(customers, plainVisits, rename);
      const { before, sent } = await readRow();
      expect(before).toMatchObject({ comment: 'late', title: 'Roof' });
      expect(sent).toEqual({ time: 5, document: { comment: ['late', null], title: 'Attic' } });
      // Checked apart, because toMatchObject passes over keys that it isn't asked about.
      expect(before).not.toHaveProperty('remark');
    });

    // An empty text counts as typed and replaces the older value, whereas null counts as nothing
    // typed and lets 'late' stand.
    it.each([
      { typed: 'later', comment: 'later' },
      { typed: '', comment: '' },
      { typed: null, comment: 'late' },
    ])(
      'moves "$typed" over that was typed while an older version was back',
      async ({ typed, comment }) => {
        const connection = await makeVisit();
        await open(customers, plainVisits, rename);
        // Sets the count back to zero, so that what is read at the end comes from the steps after
        // this one.
        await connection.run('UPDATE xxxExchanges SET sent = NULL, changes = 0');
        // The set without the rename, as an older version would have it: the column is remark
        // again.
        await open(customers, plainVisits);
        await connection.run('UPDATE visit SET remark = ?', [typed]);
        await open(customers, plainVisits, rename);
        const [{ row }] = await select('SELECT row FROM xxxRowsBefore');
        expect(JSON.parse(String(row))).toMatchObject({ comment: 'late' });
        const visits = await select('SELECT * FROM visit');
        expect(visits).toMatchObject([{ comment, title: 'Attic' }]);
        expect(visits[0]).not.toHaveProperty('remark');
        // The one change is the update of remark. Moving the value over to comment must not count
        // as another.
        expect(await select('SELECT changes FROM xxxExchanges')).toEqual([{ changes: 1 }]);
        expect(await open(customers, plainVisits, rename)).toEqual([]);
      },
    );
  });

  it('watches a column, too, that a table gets since its migration was edited', async () => {
    await open(customers, visits);
    const connection = await platform.databases.open('project');
    await connection.run(`CREATE TABLE xxxExchanges
      (tableName, localId, webTime DEFAULT 1, changes DEFAULT 0, sent)`);
    await connection.run(`INSERT INTO xxxExchanges (tableName, localId) VALUES ('visit', 1)`);
    await open(customers, visits);
    // No new id is involved: town and c reach the table because migration 02 now lists them.
    await open(customers, withTown);
    await connection.run(`INSERT INTO visit (town) VALUES ('Lyon')`);
    await connection.run(`UPDATE visit SET remark = 'late'`);
    const [{ row }] = await select('SELECT row FROM xxxRowsBefore');
    // The update touched remark, yet the kept row has town in it, so the whole row is kept with
    // the new column included.
    expect(JSON.parse(String(row))).toMatchObject({ town: 'Lyon' });
  });
});
