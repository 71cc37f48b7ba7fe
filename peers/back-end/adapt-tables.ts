import type { DatabaseSync } from 'node:sqlite';
import { replayMigrations } from '#lib/config-management/model/global-pieces/replay-migrations';
import type { Migration, StoredDatabaseManager, Tables } from '#lib/documents/config-document';
import { addMissingColumns, changeColumns, getColumns } from './columns.ts';
import { joinFields, noteFormerNames } from './former-names.ts';

/** The tables of all versions of a project that are in use, and the migrations that they have been through. */
export interface AdaptedTables {
  tables: Tables;
  applied: string[];
}

interface Adaptation {
  mayChange: (migration: Migration) => boolean;
  /** In seconds. */
  now: number;
}

/** Gives the stored tables what a version of the project needs. Migrations that may not change them wait. */
export function adaptTables(
  database: DatabaseSync,
  known: AdaptedTables,
  { tables, migrations }: StoredDatabaseManager,
  { mayChange, now }: Adaptation,
): AdaptedTables {
  const history = Array.isArray(migrations) ? {} : (migrations ?? {});
  const wanted = replayMigrations(history, structuredClone(tables ?? {}));
  // What a migration without a name of a table leaves.
  delete wanted['undefined'];
  noteFormerNames(wanted, history);
  const pending = Object.values(history).filter(
    ({ id, disabled }) => !disabled && !known.applied.includes(id),
  );
  pending.filter(mayChange).forEach((migration) => changeColumns(database, migration, now));
  const joined = Object.values(wanted).map((table) => {
    const columns = getColumns(database, table.name);
    const fields = known.tables[table.name]?.fields.filter(({ name }) => columns.has(name)) ?? [];
    return [table.name, { ...table, fields: joinFields(fields, table.fields) }];
  });
  const adapted = { ...known.tables, ...(Object.fromEntries(joined) as Tables) };
  Object.values(adapted).forEach((table) => addMissingColumns(database, table));
  // A deletion that waits must not take what was made again since.
  const done = pending.filter((migration) => mayChange(migration) || isUndone(migration, wanted));
  return { tables: adapted, applied: [...known.applied, ...done.map(({ id }) => id)] };
}

function isUndone({ tableName = '', fields = [] }: Migration, tables: Tables): boolean {
  const names = tables[tableName]?.fields.map(({ name }) => name);
  return fields.some(({ name }) => names?.includes(name));
}
