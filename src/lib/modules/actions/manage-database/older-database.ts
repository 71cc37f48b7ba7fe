import { concatMap, defer, map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord } from '#lib/documents/document-types';
import { sqlName } from '#lib/storage/database/table-columns';
import type { SqlDatabase, SqlRow } from '#platform';

/** What stands in a database that an older version of the application used. */
export interface OlderTables {
  /** The tables of the loaded project. */
  own: string[];
  /** Those of other projects: all once shared one database. */
  others: string[];
  hasMigrations: boolean;
  /** Whether it has been synchronised by a version that notes what has changed since. */
  hasExchanges: boolean;
}

/** The documents of the loaded project in an older database, deleted ones too. */
export interface OlderDocuments {
  /** Tells the database from any other, even from a later one of the same name. */
  databaseId: string;
  /** By table, for every table of the project. */
  rows: Map<string, SqlRow[]>;
  /** Those that have changed since the back end held the same, as they were then, if that is known. */
  changed: ChangedRow[];
}

export interface ChangedRow {
  tableName: string;
  localId: number;
  before: DocumentRecord;
}

const FIND_CHANGED = `SELECT tableName, localId, row FROM xxxExchanges
  LEFT JOIN xxxRowsBefore USING (tableName, localId) WHERE changes <> 0 OR sent IS NOT NULL`;

const GET_DATABASE_ID = [
  'CREATE TABLE IF NOT EXISTS xxxDatabaseId (id TEXT)',
  `INSERT INTO xxxDatabaseId
    SELECT hex(randomblob(16)) WHERE NOT EXISTS (SELECT id FROM xxxDatabaseId)`,
  'SELECT id FROM xxxDatabaseId',
];

export function getOlderTables(database: SqlDatabase): Observable<OlderTables> {
  return defer(() => database.select("SELECT name FROM sqlite_master WHERE type = 'table'")).pipe(
    map((rows) => {
      const names = rows.map(({ name }) => String(name));
      const { tables } = StaticConfig.databaseManager;
      return {
        own: names.filter((name) => name in tables),
        others: names.filter((name) => !(name in tables || /^(xxx|sqlite_)/.test(name))),
        hasMigrations: names.includes('xxxMigrations'),
        hasExchanges: names.includes('xxxRowsBefore'),
      };
    }),
  );
}

export function readOlderDocuments(database: SqlDatabase): Observable<OlderDocuments> {
  return getOlderTables(database).pipe(
    concatMap(({ own, hasExchanges }) => {
      const reads = own.map((table) => `SELECT * FROM ${sqlName(table)}`);
      if (hasExchanges) {
        reads.push(FIND_CHANGED);
      }
      const statements = [...GET_DATABASE_ID, ...reads].map((sql) => ({ sql }));
      return defer(() => database.transaction(statements)).pipe(
        map((results) => {
          const [id, ...contents] = results.slice(GET_DATABASE_ID.length - 1);
          const tables = Object.keys(StaticConfig.databaseManager.tables);
          return {
            databaseId: String(id.rows[0].id),
            rows: new Map(tables.map((table) => [table, contents[own.indexOf(table)]?.rows ?? []])),
            changed: (contents[own.length]?.rows ?? []).map(({ tableName, localId, row }) => ({
              tableName: String(tableName),
              localId: Number(localId),
              before: JSON.parse(String(row ?? '{}')) as DocumentRecord,
            })),
          };
        }),
      );
    }),
  );
}

export function dropTables(database: SqlDatabase, tables: string[]): Observable<unknown> {
  const statements = tables.map((table) => ({ sql: `DROP TABLE ${sqlName(table)}` }));
  return defer(() => database.transaction(statements));
}
