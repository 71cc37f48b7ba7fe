/*
 * Builds small schemas for tests. The helpers at the end make plain migration and field records
 * and touch no shared state; the loader puts such migrations into the static configuration,
 * replacing what was there for all code that reads it.
 */
import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import type { ProjectGlobalConfig } from '#lib/config-management/model/global-pieces/project-global-config';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Migration, MigrationField, TableFieldType } from '#lib/documents/config-document';

/** Loads a configuration that holds only these migrations, given in their order. */
export function loadMigrations(...migrations: Migration[]): DatabaseManager {
  // Keyed by id: of two migrations with the same id the later one wins, and ids like '10' and '2'
  // are enumerated by rising number, whatever order they were given in.
  const databaseManager = new DatabaseManager({
    migrations: Object.fromEntries(migrations.map((migration) => [migration.id, migration])),
  });
  StaticConfig.config = {
    ...StaticConfig.getBaseEmpty(),
    code: '1234',
    globalConfigDecoded: { databaseManager } as ProjectGlobalConfig,
  };
  return databaseManager;
}

export function createTable(id: string, tableName: string, ...fields: MigrationField[]): Migration {
  return { id, type: 'createTable', tableName, fields };
}

export function field(name: string, type: TableFieldType = 'TEXT'): MigrationField {
  return { name, type };
}

export function relation(name: string, dbName: string, objectFieldName = ''): MigrationField {
  return { name, type: 'RELATION', relation: { dbName, objectFieldName } };
}
