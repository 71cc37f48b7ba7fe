import { DatabaseSync } from 'node:sqlite';
import { replayMigrations } from '#lib/config-management/model/global-pieces/replay-migrations';
import type {
  Migration,
  StoredDatabaseManager,
  Table,
  Tables,
} from '#lib/documents/config-document';

export interface MigrationFault {
  /** The name under which the migration is stored. */
  key: string;
  fault: string;
}

/** Answers the tables that the migrations make, up to the first one that no device can go through. */
export function tryMigrations({ tables, migrations }: StoredDatabaseManager): {
  made: Tables;
  migrationFault?: MigrationFault;
} {
  const made = structuredClone(tables ?? {});
  for (const [key, migration] of Object.entries(migrations ?? {})) {
    const fault = migration.disabled ? undefined : getFault(key, migration, made);
    if (fault) {
      return { made, migrationFault: { key, fault } };
    }
  }
  return { made };
}

function getFault(key: string, migration: Migration, made: Tables): string | undefined {
  const { id, type, tableName = '', fields = [], customSql = '' } = migration;
  if (id !== key) {
    return `its id is "${id}"`;
  }
  try {
    replayMigrations({ [key]: migration }, made);
  } catch (error) {
    // What follows is the whole schema, as JSON.
    return (error as Error).message
      .replace(/^error \w+ : | on (tables )?[[{].*/gs, '')
      .replace(/ +allready exist/, ' exists already');
  }
  if (type === 'customSQL') {
    const fault = findSqlFault(customSql);
    // The tables and rows that it speaks of are on devices only.
    return fault && /syntax|token|incomplete/.test(fault) ? fault : undefined;
  }
  if (!tableName) {
    return 'it names no table';
  }
  return type !== 'createTable' && fields.length === 0
    ? 'it names no column'
    : findTableFault(made[tableName]);
}

/** Names stand in the statements of devices as they are, so that some words can't be names. */
function findTableFault({ name, fields }: Table): string | undefined {
  const columns = ['xxx_id INTEGER', ...fields.map((field) => `${field.name} TEXT`)];
  const fault = findSqlFault(`CREATE TABLE ${name} (${columns.join(', ')})`);
  return fault?.replace(/^near (".*"): syntax error$/, 'SQL has another meaning for $1');
}

/** Only compiles the statement. */
function findSqlFault(sql: string): string | undefined {
  const database = new DatabaseSync(':memory:');
  try {
    database.prepare(sql);
    return undefined;
  } catch (error) {
    return (error as Error).message;
  } finally {
    database.close();
  }
}
