import { inject, Injectable } from '@angular/core';
import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import { replayMigrations } from '#lib/config-management/model/global-pieces/replay-migrations';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Migration, StoredDatabaseManager } from '#lib/documents/config-document';
import {
  recordMigration,
  SQLMigrationManagerService,
} from '#lib/storage/database/sql-migration-manager.service';
import { getColumns, isRelation } from '#lib/storage/database/table-columns';
import { platform } from '#platform';
import type { SqlDatabase } from '#platform';

/** Makes a project's database before anybody has to live with it. */
@Injectable({ providedIn: 'root' })
export class MigrationTrialService {
  private readonly migrationManager = inject(SQLMigrationManagerService);

  /**
   * Says which migrations fail and why: first as the next load replays them, for without that the project
   * does not open, then as a new device runs them.
   */
  async findFaults(stored: StoredDatabaseManager): Promise<string[]> {
    const fault = findReplayFault(stored);
    return fault ? [fault] : this.runOnNewDevice(new DatabaseManager(structuredClone(stored)));
  }

  private runOnNewDevice(schema: DatabaseManager): Promise<string[]> {
    return platform.databases.tryOut(async (database) => {
      await database.run(this.migrationManager.getMigrationsTableSQL());
      const appliedIds = new Set<string>();
      const faults: string[] = [];
      for (const migration of Object.values(schema.migrations).filter((each) => !each.disabled)) {
        try {
          const statements = withSchema(schema, () =>
            this.migrationManager.getSQLFromMigration(migration, appliedIds),
          );
          await database.transaction(recordMigration(migration.id, statements));
          await requireColumns(database, migration);
          appliedIds.add(migration.id);
        } catch (failure) {
          faults.push(describe(migration, failure));
        }
      }
      return faults;
    });
  }
}

/** A table that is there already stays as it is, while pages expect the one that was made last. */
async function requireColumns(
  database: SqlDatabase,
  { type, tableName = '', fields = [] }: Migration,
): Promise<void> {
  if (type !== 'createTable') {
    return;
  }
  const rows = await database.select('SELECT name FROM pragma_table_info(?)', [tableName]);
  const made = rows.map(({ name }) => name as string);
  const expected = getColumns(fields);
  const missing = expected.filter((column) => !made.includes(column));
  const unread = made.filter((column) => !expected.includes(column));
  if (missing.length + unread.length > 0) {
    const difference =
      missing.length > 0 ? `without ${missing.join(', ')}` : `with ${unread.join(', ')}`;
    throw new Error(`table ${tableName} allready exist, ${difference}`);
  }
}

function findReplayFault({ migrations, tables }: StoredDatabaseManager): string | undefined {
  const replayed = structuredClone(tables ?? {});
  for (const migration of Object.values(migrations ?? {})) {
    try {
      replayMigrations({ [migration.id]: migration }, replayed);
    } catch (failure) {
      return describe(migration, failure);
    }
  }
  return undefined;
}

/** Statements are written for the loaded schema, whose place this one takes meanwhile. */
function withSchema<Result>(databaseManager: DatabaseManager, work: () => Result): Result {
  const { config } = StaticConfig;
  const globalConfigDecoded = Object.assign(Object.create(config.globalConfigDecoded), {
    databaseManager,
  });
  StaticConfig.config = { ...config, globalConfigDecoded };
  try {
    return work();
  } finally {
    StaticConfig.config = config;
  }
}

/** Without the whole schema, which some reasons end with. */
function describe(migration: Migration, failure: unknown): string {
  const { id, type, tableName } = migration;
  const message = findGap(migration) ?? (failure as Error).message;
  const subject = [id, type, type === 'customSQL' ? '' : tableName].filter(Boolean).join(' ');
  return `${subject} : ${message.replace(/ on (?:tables )?[[{].*$/s, '')}`;
}

/** What the designer still has to fill in. */
function findGap({ type, tableName, fields = [] }: Migration): string | undefined {
  if (!type) {
    return 'choisissez son type';
  }
  if (type === 'customSQL') {
    return undefined;
  }
  if (!tableName) {
    return 'nommez la table impactée';
  }
  const unrelated = fields.find((field) => isRelation(field) && !field.relation?.dbName);
  return fields.some(({ name }) => !name)
    ? "un champ n'a pas de nom"
    : unrelated && `choisissez la base de donnée liée à « ${unrelated.name} »`;
}
