/*
 * Checks that the tables of a DatabaseManager follow from its migrations. The helpers build short
 * migration records, and columnsAfter replays them on a table with the columns a and b. The first
 * group compares the resulting columns and the exact error messages, and makes sure that the
 * stored migrations stay untouched. The second covers what the constructor adds around the replay:
 * defaults, unique keys, tables without migrations and the removal of nameless ones.
 */
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Migration, MigrationField, Migrations, Tables } from '#lib/documents/config-document';
import { DatabaseManager } from './database-manager';

const field = (name: string, oldName?: string): MigrationField =>
  oldName === undefined ? { name, type: 'TEXT' } : { name, type: 'TEXT', oldName };

const migration = (
  type: Migration['type'],
  fields: MigrationField[],
  tableName = 'visits',
): Migration => ({ id: '', type, tableName, fields });

/**
 * The keys m0, m1 and so on follow the order of the list, which is the order the cases expect for
 * the replay.
 */
const record = (migrations: Migration[]): Migrations =>
  Object.fromEntries(migrations.map((each, index) => [`m${index}`, each]));

const createVisits = migration('createTable', [field('a'), field('b')]);

/** The columns of the table that every case changes. */
function columnsAfter(...migrations: Migration[]): string[] {
  // createVisits goes first, so each case begins with the columns a and b.
  const manager = new DatabaseManager({ migrations: record([createVisits, ...migrations]) });
  return manager.tables.visits.fields.map(({ name }) => name);
}

describe('replaying migrations', () => {
  // An update takes the old column out and appends the new one: renaming a to d turns a, b into b,
  // d. Updating c to c where the table has no c just adds it, whereas d from a missing c is an
  // error, as the failing cases below show.
  it.each([
    { does: 'adds', migrations: [migration('addColumn', [field('c')])], columns: ['a', 'b', 'c'] },
    {
      does: 'skips disabled ones',
      migrations: [{ ...migration('addColumn', [field('c')]), disabled: true }],
      columns: ['a', 'b'],
    },
    {
      does: 'deletes, a column named twice too',
      migrations: [migration('deleteColumn', [field('a'), field('a')])],
      columns: ['b'],
    },
    {
      does: 'moves a renamed column to the end',
      migrations: [migration('updateColumn', [field('d', 'a')])],
      columns: ['b', 'd'],
    },
    {
      does: 'adds a changed column that the table lacked',
      migrations: [migration('updateColumn', [field('c', 'c')])],
      columns: ['a', 'b', 'c'],
    },
    {
      does: 'creates a table anew',
      migrations: [migration('createTable', [field('z')])],
      columns: ['z'],
    },
    {
      does: 'leaves custom SQL alone',
      migrations: [migration('customSQL', [])],
      columns: ['a', 'b'],
    },
  ])('$does', ({ migrations, columns }) => {
    expect(columnsAfter(...migrations)).toEqual(columns);
  });

  // The messages contain the tables as JSON, so the order of the properties counts as well.
  const visitsText =
    '{"visits":{"name":"visits","fields":[{"name":"a","type":"TEXT"},{"name":"b","type":"TEXT"}]}}';
  const fieldsText = '[{"name":"a","type":"TEXT"},{"name":"b","type":"TEXT"}]';

  // In the first case the message lists the fields of the migration, c and a, while the other
  // column errors list those of the table. Spelling and double spaces belong to the expected text.
  it.each([
    {
      failing: migration('addColumn', [field('c'), field('a')]),
      message:
        'error addColumn : column a allready exist on [{"name":"c","type":"TEXT"},{"name":"a","type":"TEXT"}]',
    },
    {
      failing: migration('addColumn', [], 'none'),
      message: `error addColumn : table none doesn't exist on tables ${visitsText}`,
    },
    {
      failing: migration('deleteColumn', [field('c')]),
      message: `error deleteColumn : column c doesn't exist on ${fieldsText}`,
    },
    {
      failing: migration('deleteColumn', [], 'none'),
      message: `table none doesn't exist on tables ${visitsText}`,
    },
    {
      failing: migration('updateColumn', [], 'none'),
      message: `table none doesn't exist on tables ${visitsText}`,
    },
    {
      failing: migration('updateColumn', [field('a', 'b')]),
      message: `error updateColumn : column a  allready exist on ${fieldsText}`,
    },
    {
      failing: migration('updateColumn', [field('d', 'c')]),
      message: `error updateColumn : column c doesn't exist on ${fieldsText}`,
    },
    { failing: migration(undefined, []), message: 'migration type undefined not allowed' },
  ])('fails with "$message"', ({ failing, message }) => {
    // With an Error as the expected value the whole message has to match; a string would accept
    // any message that contains it.
    expect(() => columnsAfter(failing)).toThrow(new Error(message));
  });

  it('leaves the migrations as they are stored', () => {
    const migrations = record([
      createVisits,
      migration('addColumn', [field('c')]),
      migration('updateColumn', [field('d', 'a')]),
    ]);
    const before = structuredClone(migrations);
    // Changes the resulting columns on purpose: if they were the same objects as the fields of the
    // migrations, the stored types would become JSON too.
    new DatabaseManager({ migrations }).tables.visits.fields.forEach(
      (each) => (each.type = 'JSON'),
    );
    expect(migrations).toEqual(before);
  });
});

describe('DatabaseManager', () => {
  it('begins empty, named after the project', () => {
    // Must be set before the manager is made, because the constructor builds the default database
    // name from the project code.
    StaticConfig.config.code = '4321';
    // Both null and an empty list have to come out as empty records.
    expect(new DatabaseManager({ tables: null, migrations: [] }).getAttributes()).toEqual({
      class: 'DatabaseManager',
      object: { tables: {}, migrations: {}, awsDatabaseName: 'TAVLOAPP4321' },
    });
    StaticConfig.config = StaticConfig.getBaseEmpty();
  });

  it('keeps unique keys, and tables that no migration creates', () => {
    const stored: Tables = {
      visits: { name: 'visits', fields: [field('old')], uniqKey: 'visit_id' },
      notes: { name: 'notes', fields: [field('text')] },
    };
    // The replay replaces the stored columns, so old gives way to a and b, while the unique key is
    // carried over. No migration mentions notes, which stays as stored. The later replay onto an
    // empty target lacks notes but still has the unique key, since that is taken from the
    // manager's own tables.
    const manager = new DatabaseManager({
      tables: stored,
      migrations: record([createVisits]),
    });
    expect(manager.tables).toEqual({
      visits: { name: 'visits', fields: [field('a'), field('b')], uniqKey: 'visit_id' },
      notes: { name: 'notes', fields: [field('text')] },
    });
    // The local database asks for the tables as they were at some migration.
    expect(manager.getTablesFromMigration(record([createVisits]), {})).toEqual({
      visits: { name: 'visits', fields: [field('a'), field('b')], uniqKey: 'visit_id' },
    });
  });

  it('stores the tables of a project whose server gave an empty list', () => {
    const manager = new DatabaseManager({
      tables: [] as never,
      migrations: record([createVisits]),
    });
    // On an array, JSON would leave out a table stored by name. The key reaches the text only
    // because the constructor swaps the empty list for a record.
    manager.tables.visits.uniqKey = 'visit_id';
    expect(JSON.stringify(manager.getAttributes())).toContain('"uniqKey":"visit_id"');
  });

  it('leaves no table behind for a migration without a table name', () => {
    // The missing table name turns into the key undefined during the replay, and the cleanup at
    // the end of the constructor removes it.
    const nameless: Migration = { id: '', type: 'createTable', fields: [field('x')] };
    expect(new DatabaseManager({ migrations: record([nameless]) }).tables).toEqual({});
  });
});
