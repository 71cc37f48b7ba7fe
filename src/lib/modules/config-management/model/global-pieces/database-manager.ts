import type {
  Migration,
  Migrations,
  StoredDatabaseManager,
  StoredPiece,
  Tables,
} from '#lib/documents/config-document';
import {
  addColumn,
  createTable,
  deleteColumn,
  replayMigrations,
  updateColumn,
} from './replay-migrations';

/** The schema of the project's local database: the migrations, and the tables that follow from them. */
export class DatabaseManager {
  /** The code of the loaded project. The loaded configuration sets it, since it holds this class. */
  static getProjectCode: () => string | null = () => null;

  /** The name of the project's database on the back end. */
  awsDatabaseName: string;
  tables: Tables;
  migrations: Migrations;
  /** Stand in the stored tables, but no migration makes them, so that no database has them. */
  readonly strayColumns: string[];

  /** Fails when a migration can't be replayed. */
  constructor(decodedObject: StoredDatabaseManager = {}) {
    this.awsDatabaseName =
      decodedObject.awsDatabaseName || `TAVLOAPP${DatabaseManager.getProjectCode()}`;
    this.tables = toRecord(decodedObject.tables);
    this.migrations = toRecord(decodedObject.migrations);
    this.strayColumns = this.findStrayColumns();
    this.createTablesObject();
    this.cleanupTables();
  }

  createTablesObject(): void {
    this.getTablesFromMigration(this.migrations, this.tables);
  }

  /** Replays the migrations onto the target, which it returns. */
  getTablesFromMigration(migrations: Migrations, target: Tables): Tables {
    return replayMigrations(migrations, target, this.tables);
  }

  private findStrayColumns(): string[] {
    const made = new Set(
      Object.values(this.migrations).flatMap(({ tableName, fields }) =>
        (fields ?? []).map(({ name }) => `${tableName}.${name}`),
      ),
    );
    return Object.entries(this.tables)
      .flatMap(([table, { fields }]) => (fields ?? []).map(({ name }) => `${table}.${name}`))
      .filter((column) => !made.has(column));
  }

  createTable(migration: Migration, target: Tables): void {
    createTable(migration, target, this.tables);
  }

  addColumn(migration: Migration, target: Tables): void {
    addColumn(migration, target);
  }

  deleteColumn(migration: Migration, target: Tables): void {
    deleteColumn(migration, target);
  }

  updateColumn(migration: Migration, target: Tables): void {
    updateColumn(migration, target);
  }

  /** Removes the tables that a migration without a table name left. */
  cleanupTables(): void {
    for (const name of ['', 'undefined', 'null']) {
      delete this.tables[name];
    }
  }

  getAttributes(): StoredPiece<StoredDatabaseManager> {
    return {
      class: 'DatabaseManager',
      object: {
        tables: this.tables,
        migrations: this.migrations,
        awsDatabaseName: this.awsDatabaseName,
      },
    };
  }
}

/** Some servers store an empty record as a list, and JSON leaves out what is put into that by name. */
function toRecord<Value>(
  stored: Record<string, Value> | never[] | null | undefined,
): Record<string, Value> {
  return !stored || Array.isArray(stored) ? {} : stored;
}
