import { inject, Injectable } from '@angular/core';
import {
  catchError,
  concatMap,
  defer,
  forkJoin,
  from,
  map,
  of,
  switchMap,
  tap,
  toArray,
} from 'rxjs';
import type { Observable } from 'rxjs';
import type { Migration, Migrations, TableField } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { warnDesigner } from '#lib/shared/log/warn-designer';
import type { SqlRow, SqlStatement } from '#platform';
import { LogWriter } from '#variant/shared/log/log-writer';
import { SQLExecuterService } from '#variant/storage/database/sql-executer.service';
import { CREATE_NEW_FILES } from './new-files.service';
import {
  FIND_COLUMNS,
  getColumnType,
  getFetchingStatements,
  getMissingFieldsSQL,
  getMissingSystemColumnsSQL,
  getPresentColumns,
  getUnexplainedFields,
  withoutPresentColumns,
} from './present-columns';
import {
  getFormerFields,
  getNewNames,
  getNotesRenamingStatements,
  getRepeatedRenamings,
} from './renamed-columns';
import {
  getColumns,
  getFieldColumns,
  getLocalLink,
  getSystemColumnsSQL,
  inColumnOrder,
  isRelation,
  sqlName,
} from './table-columns';
import { getIndexes } from './table-indexes';
import { CREATE_UNFINISHED, findAbandoned, removeAbandoned } from './unfinished-rows';
import {
  FIND_KEEPING_TRIGGERS,
  FIND_UNWATCHED,
  getRemovalStatements,
  getWatchingStatements,
} from './watched-rows';

export { DEFAULT_API_KEY_VALUE, DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';

/** Brings the open database up to date with the configured migrations. */
@Injectable({ providedIn: 'root' })
export class SQLMigrationManagerService {
  private readonly executer = inject(SQLExecuterService);

  /**
   * Brings a database that was just opened to what this version of the player expects, and removes what
   * an interrupted submission left. Without that the documents can still be read.
   */
  prepareDatabase(): Observable<unknown> {
    return this.executer
      .executeTransaction([
        { sql: CREATE_UNFINISHED },
        { sql: CREATE_NEW_FILES },
        findAbandoned(),
        FIND_COLUMNS,
      ])
      .pipe(
        switchMap(([, , abandoned, columns]) => {
          const statements = [
            ...removeAbandoned(abandoned.rows as { xxx_table: string; xxx_id: number }[]),
            ...getMissingSystemColumnsSQL(columns.rows),
          ];
          return statements.length > 0 ? this.executer.executeTransaction(statements) : of([]);
        }),
        catchError((error) => of(console.error('The database could not be prepared', error))),
      );
  }

  /** Emits what came of each pending migration. Fails with the first one that fails. */
  updateSchema(): Observable<unknown[]> {
    for (const column of StaticConfig.databaseManager.strayColumns) {
      warnDesigner(`${column} is kept nowhere: no migration makes this column`);
    }
    return this.createMigrationsTable().pipe(
      switchMap(() => this.getMigrationsToExecute()),
      switchMap((ids) => this.executeAmongEdited(ids)),
      switchMap((results) => this.completeTables().pipe(map(() => results))),
      tap({ error: (error) => console.error('Error in updating schema', error.message) }),
    );
  }

  createMigrationsTable(): Observable<unknown> {
    return this.executer.executeStructureQuery(this.getMigrationsTableSQL());
  }

  getMigrationsTableSQL(): string {
    // Only a text column keeps an id such as "007" as it is.
    const idColumn = `id TEXT ${this.executer.getMigrationTableIdSQL()}`;
    return `CREATE TABLE ${this.executer.getIfNotExist()} xxxMigrations (${idColumn})`;
  }

  /** Emits the ids of the migrations that the database lacks, in their configured order. */
  getMigrationsToExecute(): Observable<string[]> {
    return this.getAppliedIds().pipe(
      map((appliedIds) =>
        Object.values(this.migrations)
          .map(({ id }) => id)
          .filter((id) => !appliedIds.has(id)),
      ),
    );
  }

  executeMigrations(ids: string[]): Observable<unknown[]> {
    const oneByOne = from(ids).pipe(
      concatMap((id) => this.executeMigration(id)),
      toArray(),
    );
    const all = Object.values(this.migrations);
    // The first start waits for all of them. A text may have a transaction of its own.
    const canGoTogether =
      ids.length === all.length && all.every(({ type }) => type !== 'customSQL');
    if (!canGoTogether) {
      return oneByOne;
    }
    // Where one fails, those before it have to stay. Where others ran that are undone by now, their columns are there.
    return this.getAppliedIds().pipe(
      switchMap(({ size }) =>
        size > 0 ? oneByOne : this.executeTogether(ids).pipe(catchError(() => oneByOne)),
      ),
    );
  }

  /**
   * Some of those that ran here before may have been edited or undone since, above all where the project is
   * made. Without the columns that they are said to have made, their tables couldn't be read.
   */
  private executeAmongEdited(ids: string[]): Observable<unknown[]> {
    const others = Object.entries(this.migrations).filter(([id]) => !ids.includes(id));
    const repaired =
      others.length > 0 ? this.completeColumns(Object.fromEntries(others)) : of(null);
    return ids.length === 0
      ? repaired.pipe(map(() => []))
      : repaired.pipe(
          switchMap(() => this.executeMigrations(ids)),
          // A table that is there already isn't created.
          switchMap((results) => this.completeColumns(this.migrations).pipe(map(() => results))),
        );
  }

  /** Adds what the tables lack of the columns that these migrations make, and takes back what these have renamed. */
  private completeColumns(migrations: Migrations): Observable<unknown> {
    return this.executer.executeTransaction([FIND_COLUMNS, { sql: FIND_KEEPING_TRIGGERS }]).pipe(
      switchMap(([{ rows: columns }, { rows: triggers }]) => {
        const tables = StaticConfig.databaseManager.getTablesFromMigration(migrations, {});
        const additions = Object.values(tables).flatMap((table) => {
          const missing = getMissingFieldsSQL(table, columns);
          return missing.length > 0
            ? [...missing, ...getFetchingStatements(table.name, columns)]
            : [];
        });
        const renamings = getRepeatedRenamings(migrations, tables, columns);
        const statements = [
          ...additions,
          ...renamings.flatMap((renaming) => this.repeatRenaming(renaming, migrations, columns)),
        ];
        return statements.length > 0
          ? this.executer.executeTransaction([...getRemovalStatements(triggers), ...statements])
          : of([]);
      }),
      catchError((error) => of(console.error('The tables could not be completed', error))),
    );
  }

  /** Moves over what was typed under former names while an older version of the project was open. */
  private repeatRenaming(
    renaming: Migration,
    applied: Migrations,
    columns: SqlRow[],
  ): SqlStatement[] {
    const copy = this.applyCopyMigration(renaming, new Set(Object.keys(applied)), columns);
    return [
      ...getNotesRenamingStatements(renaming, columns),
      ...copy.map((sql) => ({ sql })),
      ...getFetchingStatements(renaming.tableName ?? '', columns),
    ];
  }

  /** Applies and records all migrations, or none. */
  private executeTogether(ids: string[]): Observable<unknown[]> {
    return defer(() => {
      const appliedIds = new Set<string>();
      const runs = ids.map((id) => {
        if (this.migrations[id].disabled) {
          return [];
        }
        const statements = this.getSQLFromMigration(this.migrations[id], appliedIds);
        appliedIds.add(id);
        logMigration(id, statements);
        return recordMigration(id, statements);
      });
      return this.executer
        .executeTransaction(runs.flat())
        .pipe(
          map((results) =>
            runs.map((run) => (run.length > 0 ? results.splice(0, run.length) : null)),
          ),
        );
    });
  }

  /** Applies the migration and records it, or does neither. A disabled one gives null. */
  executeMigration(id: string): Observable<unknown> {
    const migration = this.migrations[id];
    if (migration.disabled) {
      return of(null);
    }
    return forkJoin([
      this.getAppliedIds(),
      this.executer.executeSelectQuery(FIND_KEEPING_TRIGGERS),
      this.executer.executeTransaction([FIND_COLUMNS]),
    ]).pipe(
      switchMap(([appliedIds, { documents: triggers = [] }, [{ rows: columns }]]) => {
        const statements = withoutPresentColumns(
          this.getSQLFromMigration(migration, appliedIds, columns),
          migration,
          columns,
        );
        logMigration(id, statements);
        return this.executer.executeTransaction([
          ...getRemovalStatements(triggers),
          ...getNotesRenamingStatements(migration, columns),
          ...recordMigration(id, statements),
          ...(migration.type === 'deleteColumn'
            ? []
            : getFetchingStatements(migration.tableName ?? '', columns)),
        ]);
      }),
    );
  }

  /** The statements of the migration, for a database that has applied those with the given ids, and has these columns. */
  getSQLFromMigration(
    migration: Migration,
    appliedIds: Set<string>,
    columns: SqlRow[] = [],
  ): string[] {
    switch (migration.type) {
      case 'createTable':
        return this.getMigrationSQLCreateTable(migration);
      case 'addColumn':
        return this.getMigrationSQLaddColumn(migration, appliedIds, columns);
      case 'deleteColumn':
        return this.getMigrationSQLDeleteColumn(migration, appliedIds, columns);
      case 'updateColumn':
        return this.getMigrationSQLUpdateColumn(migration, appliedIds, columns);
      case 'customSQL':
        return [migration.customSql ?? ''];
      default:
        throw new Error(
          `Migration type ${migration.type} does not exist or has no conversion function defined`,
        );
    }
  }

  getMigrationSQLCreateTable({ tableName = '', fields = [] }: Migration): string[] {
    return [this.getTableCreationSQL(tableName, fields)];
  }

  getMigrationSQLaddColumn(
    migration: Migration,
    appliedIds: Set<string>,
    columns: SqlRow[],
  ): string[] {
    const { tableName = '', fields = [] } = migration;
    checkColumns(migration, 'an add column migration should have at least one column');
    return fields.some(isRelation)
      ? this.applyCopyMigration(migration, appliedIds, columns)
      : this.getBasicFieldsCreationSQL(fields).map(
          (column) => `ALTER TABLE ${sqlName(tableName)} ADD COLUMN ${column};`,
        );
  }

  getMigrationSQLDeleteColumn(
    migration: Migration,
    appliedIds: Set<string>,
    columns: SqlRow[],
  ): string[] {
    checkColumns(migration, 'a drop column migration should have at least one column');
    return this.applyCopyMigration(migration, appliedIds, columns);
  }

  getMigrationSQLUpdateColumn(
    migration: Migration,
    appliedIds: Set<string>,
    columns: SqlRow[],
  ): string[] {
    checkColumns(migration, 'an update column migration should have at least one column');
    return this.applyCopyMigration(migration, appliedIds, columns);
  }

  /**
   * Rebuilds the table from a copy of its rows, which keep their ids. Columns stay that no migration here explains.
   */
  applyCopyMigration(migration: Migration, appliedIds: Set<string>, columns: SqlRow[]): string[] {
    const table = sqlName(migration.tableName ?? '');
    const backup = this.getFreeName(`${table}_backup`);
    const current = this.getFieldsAfter(appliedIds, table);
    const explained = [...getFormerFields(migration, current, columns), ...current];
    const made = this.getFieldsAfter(new Set([...appliedIds, migration.id]), table);
    const others = getUnexplainedFields(table, explained, columns);
    const fieldsBefore = [...explained, ...others];
    const fieldsAfter = [
      ...made,
      ...others.filter((other) => !made.some(({ name }) => name === other.name)),
    ];
    const newNames = getNewNames(migration);
    const columnsAfter = getColumns(inColumnOrder(fieldsAfter));
    const present = getPresentColumns(table, columns);
    const columnsBefore = getColumns(inColumnOrder(fieldsBefore)).filter(
      (column) => present.size === 0 || present.has(column.toLowerCase()),
    );
    const keptColumns = columnsBefore.filter((column) =>
      columnsAfter.includes(newNames.get(column) ?? column),
    );
    const statements = [
      this.getTableCreationSQL(backup, fieldsBefore),
      `SELECT COUNT(*) AS nb_before FROM ${table}`,
      `SELECT * FROM ${table} LIMIT 1`,
      getCopyInsertSQL(table, backup, columnsBefore),
      `SELECT COUNT(*) AS nb_in_backup FROM ${backup}`,
      `SELECT * FROM ${backup} LIMIT 1`,
      `DROP TABLE ${table};`,
      this.getTableCreationSQL(table, fieldsAfter),
      getCopyInsertSQL(backup, table, keptColumns, newNames),
      `SELECT COUNT(*) AS nb_after FROM ${table}`,
      `SELECT * FROM ${table} LIMIT 1`,
      `DROP TABLE ${backup};`,
    ];
    console.log('migration copy sql', statements);
    return statements;
  }

  getBasicFieldsCreationSQL(fields: TableField[]): string[] {
    return fields
      .filter((field) => !isRelation(field))
      .map((field) => `${sqlName(field.name)} ${getColumnType(field)}`);
  }

  getRelationFieldsCreationSQL(fields: TableField[]): string[] {
    const relations = fields.filter(isRelation);
    const foreignKeys = relations.flatMap(({ name, relation }) => {
      const relatedTable = sqlName(relation?.dbName ?? '');
      const uniqKey = sqlName(StaticConfig.getUniqKey(relatedTable));
      return [
        `FOREIGN KEY (${name}) REFERENCES ${relatedTable}(${uniqKey})`,
        `FOREIGN KEY (${getLocalLink(name)}) REFERENCES ${relatedTable}(xxx_id)`,
      ];
    });
    const columns = relations.flatMap(getFieldColumns).map((column) => `${column} INTEGER`);
    return [...columns, ...foreignKeys];
  }

  private get migrations(): Migrations {
    return StaticConfig.databaseManager.migrations;
  }

  /** Fails when it can't be read: every migration would run again. */
  private getAppliedIds(): Observable<Set<string>> {
    return this.executer.executeSelectQuery('SELECT id FROM xxxMigrations').pipe(
      map(({ documents = [], error }) => {
        if (error) {
          throw error;
        }
        return new Set(documents.map(({ id }) => String(id)));
      }),
    );
  }

  private getTableCreationSQL(table: string, fields: TableField[]): string {
    const columns = [
      `xxx_id INTEGER ${this.executer.getIdSQL()}`,
      ...Object.entries(getSystemColumnsSQL(table)).map((column) => column.join(' ')),
      ...this.getBasicFieldsCreationSQL(fields),
      ...this.getRelationFieldsCreationSQL(fields),
    ];
    return `CREATE TABLE ${this.executer.getIfNotExist()} ${sqlName(table)} (${columns.join(', ')})`;
  }

  /** The fields that the table has in a database that has applied the given migrations. */
  private getFieldsAfter(appliedIds: Set<string>, table: string): TableField[] {
    const migrations = Object.entries(this.migrations)
      .filter(([id, { tableName }]) => tableName === table && appliedIds.has(id))
      // One that was disabled later has left its columns all the same.
      .map(([id, migration]) => [id, { ...migration, disabled: false }]);
    const tables = StaticConfig.databaseManager.getTablesFromMigration(
      Object.fromEntries(migrations),
      {},
    );
    return tables[table]?.fields ?? [];
  }

  /** A project may have a table of the name that the backup would take. */
  private getFreeName(name: string): string {
    return StaticConfig.databaseManager.tables[name] ? this.getFreeName(`${name}_backup`) : name;
  }

  /**
   * Makes what the tables lack, maybe since a migration has built them anew: their indexes, and the triggers
   * that watch their rows. Without them the application works.
   */
  private completeTables(): Observable<unknown> {
    return this.executer
      .executeTransaction([{ sql: 'SELECT name FROM sqlite_master' }, { sql: FIND_UNWATCHED }])
      .pipe(
        switchMap(([{ rows }, unwatched]) => {
          const names = new Set(rows.map(({ name }) => name));
          const tables = Object.values(StaticConfig.databaseManager.tables).filter(({ name }) =>
            names.has(name),
          );
          return this.executer.executeTransaction([
            ...tables.flatMap(getIndexes).filter(({ name }) => !names.has(name)),
            ...tables.flatMap(({ name }) => getWatchingStatements(name, unwatched.rows)),
          ]);
        }),
        catchError((error) => of(console.error('The tables could not be completed', error))),
      );
  }
}

function logMigration(id: string, statements: string[]): void {
  const message = `execute migration with id = ${id}`;
  LogWriter.writeLog('Migration', message, statements);
  LogWriter.writeLocalLog('Migration', message + statements.join(','));
}

/** The statements of a migration, and the note that it has run. */
export function recordMigration(id: string, statements: string[]): SqlStatement[] {
  return [
    ...statements.map((sql) => ({ sql })),
    { sql: 'INSERT INTO xxxMigrations (id) VALUES (?)', parameters: [id] },
  ];
}

function checkColumns({ fields }: Migration, message: string): void {
  if (!fields?.length) {
    throw new Error(message);
  }
}

/** Where a column is renamed to one that is there already, a row keeps what it has in either. */
function getCopyInsertSQL(
  source: string,
  target: string,
  columns: string[],
  newNames = new Map<string, string>(),
): string {
  const targets = columns.map((column) => newNames.get(column) ?? column);
  const names = [...new Set(targets)];
  const values = names.map((name) => {
    const origins = columns.filter((_, index) => targets[index] === name);
    return origins.length > 1 ? `COALESCE(${origins.join(', ')})` : origins[0];
  });
  return `INSERT INTO ${target} (${names.join(', ')}) SELECT ${values.join(', ')} FROM ${source};`;
}
