import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { getFieldColumns } from '#lib/storage/database/table-columns';

/** The addresses of the pages. */
export function findRoutes(): string[] {
  return StaticConfig.pagesRow.map(({ object }) => object.route);
}

/** The tables of the project's local database. */
export function findTables(): string[] {
  return Object.keys(StaticConfig.databaseManager.tables);
}

/** The columns of a table that hold what users enter. A table that is not there has none. */
export function findColumns(table: string | null | undefined): string[] {
  const fields = StaticConfig.databaseManager.tables[table ?? '']?.fields ?? [];
  return fields.flatMap(getFieldColumns);
}

/** Those of the table that a piece reads. */
export function findColumnsOf(piece: object | undefined): string[] {
  return findColumns((piece as { database?: string } | undefined)?.database);
}
