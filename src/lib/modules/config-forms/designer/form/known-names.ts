import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { StoredDatabaseManager, Table, Tables } from '#lib/documents/config-document';
import { getFieldColumns } from '#lib/storage/database/table-columns';

let known: { schema?: StoredDatabaseManager; tables: Tables } | undefined;

/** The addresses of the pages. */
export function findRoutes(): string[] {
  return StaticConfig.pagesRow.map(({ object }) => object.route);
}

/** The tables of the project's local database. */
export function findTables(): string[] {
  return Object.keys(getTables());
}

/** The columns of a table that hold what users enter. A table that is not there has none. */
export function findColumns(table: string | null | undefined): string[] {
  return findTable(table)?.fields.flatMap(getFieldColumns) ?? [];
}

/** Those of the table that a piece reads. */
export function findColumnsOf(piece: object | undefined): string[] {
  return findColumns(findTableOf(piece));
}

/** The name of the table that a piece reads. Each kind of piece calls it differently. */
export function findTableOf(piece: object | undefined): string | undefined {
  const { database, databaseName, databaseNme, table } = (piece ?? {}) as Partial<
    Record<string, string>
  >;
  return database ?? databaseName ?? databaseNme ?? table;
}

export function findTable(name: string | null | undefined): Table | undefined {
  return getTables()[name ?? ''];
}

/** The tables as the stored settings make them. The simulator goes on with those that it was launched with. */
function getTables(): Tables {
  const schema = StaticConfig.globalConfigRaw.object.databaseManager?.object;
  if (!known || known.schema !== schema) {
    known = { schema, tables: makeTables(schema) };
  }
  return known.tables;
}

/** Another designer may have stored migrations that fail. */
function makeTables(schema: StoredDatabaseManager | undefined): Tables {
  try {
    return new DatabaseManager(structuredClone(schema)).tables;
  } catch {
    return StaticConfig.databaseManager.tables;
  }
}
