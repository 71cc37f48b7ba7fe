import type { ProjectConfiguration } from '#lib/documents/config-document';

type StoredSettings = ProjectConfiguration['globalConfig'];

/** A column of the local database. */
export interface Column {
  table: string;
  name: string;
}

/** A column that others had before. Without a new name it is gone. */
export interface ChangedColumn extends Column {
  newName?: string;
}

/** The columns that newer settings call otherwise, or no longer make in a table that stays. */
export function findChangedColumns(before: StoredSettings, after: StoredSettings): ChangedColumn[] {
  const now = nameColumns(after);
  const tables = findMadeTables(after);
  // Another migration may make it by now.
  const isMade = (wanted: Column) =>
    [...now.values()].some(({ table, name }) => table === wanted.table && name === wanted.name);
  return [...nameColumns(before)]
    .map(([origin, column]) => ({ ...column, newName: now.get(origin)?.name }))
    .filter((column) => (column.newName ? column.newName !== column.name : !isMade(column)))
    .filter(({ table }) => tables.includes(table));
}

/** The tables that the migrations make. */
export function findMadeTables({ object }: StoredSettings): string[] {
  return Object.values(object.databaseManager?.object.migrations ?? {}).flatMap(
    ({ type, tableName, disabled }) =>
      type === 'createTable' && tableName && !disabled ? tableName : [],
  );
}

/** The columns by the migration that made them. */
function nameColumns({ object }: StoredSettings): Map<string, Column> {
  const migrations = Object.values(object.databaseManager?.object.migrations ?? {});
  const columns = new Map<string, Column>();
  const find = (table: string, name?: string) =>
    [...columns].find(([, column]) => column.table === table && column.name === name)?.[0] ?? '';
  for (const { id, type, tableName: table = '', fields = [], disabled } of migrations) {
    for (const { name, oldName } of disabled ? [] : fields) {
      if (type === 'createTable' || type === 'addColumn') {
        columns.set(`${id} ${name}`, { table, name });
      } else if (type === 'updateColumn') {
        columns.set(find(table, oldName), { table, name });
      } else if (type === 'deleteColumn') {
        columns.delete(find(table, name));
      }
    }
  }
  return columns;
}
