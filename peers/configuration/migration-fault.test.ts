/*
 * Replays a fixed first migration, which creates the table `note` with the column `title`, and
 * then one other, and compares the fault that `tryMigrations` answers with the expected text.
 */
import { expect, it } from 'vitest';
import type { Migration, MigrationField } from '#lib/documents/config-document';
import { tryMigrations } from './migration-fault.ts';

const field = (name: string, oldName?: string): MigrationField => ({ name, type: 'TEXT', oldName });
const first: Migration = {
  id: '1',
  type: 'createTable',
  tableName: 'note',
  fields: [field('title')],
};
/**
 * The id is "2" because the test stores the migration under that key, and an id that differs from
 * its key is a fault by itself.
 */
const add = (name: string): Migration => ({
  id: '2',
  type: 'addColumn',
  tableName: 'note',
  fields: [field(name)],
});
const run = (customSql: string): Migration => ({ id: '2', type: 'customSQL', customSql });

// `title` is refused by the replay, whereas `Title` passes it and fails only when SQLite compiles
// the table, since SQLite ignores case in column names. The valid UPDATE meets an empty database,
// but a missing table isn't counted as a fault.
it.each([
  { migration: add('day'), fault: undefined },
  { migration: { ...add('title'), disabled: true }, fault: undefined },
  { migration: run('UPDATE note SET title = 1; DELETE FROM other'), fault: undefined },
  { migration: run('UPDAT note SET title = 1'), fault: 'near "UPDAT": syntax error' },
  {
    migration: { ...add('day'), type: 'addColumns' as never },
    fault: 'migration type addColumns not allowed',
  },
  { migration: add('title'), fault: 'column title exists already' },
  { migration: add('Title'), fault: 'duplicate column name: Title' },
  {
    migration: { ...first, id: '2', fields: [field('a'), field('a')] },
    fault: 'duplicate column name: a',
  },
  { migration: add('order'), fault: 'SQL has another meaning for "order"' },
  { migration: { ...add('day'), tableName: 'notes' }, fault: "table notes doesn't exist" },
  { migration: { ...add('day'), fields: [] }, fault: 'it names no column' },
  { migration: { ...add('day'), id: '1' }, fault: 'its id is "1"' },
])('tells of a migration that fails: $fault', ({ migration, fault }) => {
  // Keys like 1 and 2 are enumerated in ascending order, so `first` has made its table before the
  // other migration is tried.
  const { migrationFault } = tryMigrations({ migrations: { 1: first, 2: migration } });
  expect(migrationFault?.fault).toBe(fault);
});
