/*
 * Copies the documents of an older database into the current one with two transactions. The first
 * reads whether that database was imported before, the last local id of each table and the keys
 * already known. From these, new local ids are computed in memory for all tables, so that links
 * between documents can be rewritten before anything is inserted. The second transaction writes
 * the new documents, a record of the import and the pending changes. It relies on the tables not
 * growing in between.
 */
import { concatMap, defer, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { WriteResult } from '#lib/documents/document-types';
import {
  getFields,
  getLocalLink,
  isRelation,
  lacksKey,
  sqlName,
} from '#lib/storage/database/table-columns';
import {
  getBatchSize,
  getChangeStatement,
  getInsertFieldQuestionMarkSQL,
  getInsertFieldSQL,
  getInsertFieldValues,
} from '#lib/storage/database/write-statements';
import { isMissing } from '#lib/synchronisation/plan/organize-table';
import type { SqlDatabase, SqlRow, SqlStatement, SqlValue } from '#platform';
import type { OlderDocuments } from './older-database';

// The check counts the copies: when one is missing, the whole transaction is undone.
const CREATE_IMPORTS = `CREATE TABLE IF NOT EXISTS xxxImports (
  id INTEGER PRIMARY KEY AUTOINCREMENT, databaseId TEXT UNIQUE,
  documents INTEGER, copies INTEGER, CHECK (copies = documents))`;

/** The local ids that the copies get, by table and by the ids of the originals. */
type NewIds = Map<string, Map<SqlValue, number>>;

interface TargetTable {
  lastId: number;
  /** The local ids of the documents that the back end knows, by their keys. */
  ids: Map<string, number>;
}

/**
 * Copies all documents into the database or, when anything fails, none. What was copied before is
 * not copied again, and what both have from the back end gets the changes that it has not got yet.
 * Emits what became of each table.
 */
export function copyDocuments(
  documents: OlderDocuments,
  target: SqlDatabase,
): Observable<WriteResult[]> {
  const { databaseId, rows } = documents;
  // This order ties results to tables: after the first three results, each one belongs to the
  // table at the same index.
  const tables = [...rows.keys()];
  const preparation = [
    { sql: CREATE_IMPORTS },
    { sql: 'SELECT id FROM xxxImports WHERE databaseId = ?', parameters: [databaseId] },
    { sql: 'SELECT name, seq FROM sqlite_sequence' },
    ...tables.map((table) => ({
      sql: `SELECT xxx_id, ${lacksKey(table) ? 'NULL' : getKeyName(table)} AS webKey FROM ${sqlName(table)}`,
    })),
  ];
  return defer(() => target.transaction(preparation)).pipe(
    concatMap(([, imports, sequences, ...contents]) => {
      // The record is written in the same transaction as the copies, so its presence means that
      // they are complete. Each table then reports 0 rows.
      if (imports.rows.length > 0) {
        return of([...rows].map(() => report(0)));
      }
      // SQLite lists a table here only after its first insert, so a table without an entry starts
      // from 0.
      const lastIds = new Map(sequences.rows.map(({ name, seq }) => [name, Number(seq)]));
      const targets = new Map(
        tables.map((table, index) => {
          // A document without a key cannot be recognised, so it takes no part in the matching.
          // The others are compared as text: 7 and '7' are the same key.
          const known = contents[index].rows.filter(({ webKey }) => !isMissing(webKey));
          const ids = known.map(({ webKey, xxx_id }) => [String(webKey), Number(xxx_id)] as const);
          return [table, { lastId: lastIds.get(table) ?? 0, ids: new Map(ids) }];
        }),
      );
      // The number reported for a table covers all its older documents, including those that were
      // already here and are not inserted.
      return defer(() => target.transaction(getCopyStatements(documents, targets))).pipe(
        map(() => [...rows.values()].map(({ length }) => report(length))),
      );
    }),
  );
}

function report(rows: number): WriteResult {
  return { result: 'success', message: '', rows };
}

function getCopyStatements(
  { databaseId, rows, changed }: OlderDocuments,
  targets: Map<string, TargetTable>,
): SqlStatement[] {
  const tables = [...rows].map(([name, originals]) => {
    const { lastId, ids } = targets.get(name) as TargetTable;
    const findTwin = (original: SqlRow) => ids.get(String(original[getKeyName(name)]));
    return { name, originals, lastId, findTwin };
  });
  // A document already here keeps its id; any other gets the last id plus its old one, which
  // avoids the ids in use. With lastId 40, the originals 1, 2 and 5 become 41, 42 and 45; if 2 is
  // known here as 17, it becomes 17.
  const newIds: NewIds = new Map(
    tables.map(({ name, originals, lastId, findTwin }) => [
      name,
      new Map(originals.map((row) => [row.xxx_id, findTwin(row) ?? lastId + Number(row.xxx_id)])),
    ]),
  );
  const added = tables.map(({ name, originals, findTwin }) => ({
    name,
    originals: originals.filter((row) => findTwin(row) === undefined),
  }));
  // Rows above the former last id are the copies. The leading '0' in the sum below keeps the SQL
  // valid without tables.
  const counts = tables.map(({ name }) => `(SELECT COUNT(*) FROM ${name} WHERE xxx_id > ?)`);
  const documents = added.reduce((count, { originals }) => count + originals.length, 0);
  // The record has to follow the inserts, because it counts them. With three documents to add and
  // only two found, its CHECK fails and undoes everything.
  return [
    ...added.flatMap(({ name, originals }) => getInserts(name, originals, newIds)),
    {
      sql: `INSERT INTO xxxImports (databaseId, documents, copies)
        VALUES (?, ?, ${['0', ...counts].join(' + ')})`,
      parameters: [databaseId, documents, ...tables.map(({ lastId }) => lastId)],
    },
    ...changed.flatMap(({ tableName, localId, before }) => {
      const table = tables.find(({ name }) => name === tableName);
      // A document added above already has its current values, so only one that was here before
      // needs a change statement.
      const row = table?.originals.find(({ xxx_id }) => xxx_id === localId);
      const xxx_id = row && table?.findTwin(row);
      return row && xxx_id !== undefined
        ? getChangeStatement(tableName, before, { ...relink(tableName, row, newIds), xxx_id })
        : [];
    }),
  ] as SqlStatement[];
}

function getKeyName(table: string): string {
  return sqlName(StaticConfig.getUniqKey(table));
}

function getInserts(table: string, originals: SqlRow[], newIds: NewIds): SqlStatement[] {
  const fields = getFields(table);
  // The id is written explicitly, since the links of other copies already point to it.
  const columns = `xxx_id, ${getInsertFieldSQL(fields)}`;
  const places = `(?, ${getInsertFieldQuestionMarkSQL(fields)})`;
  const values = originals.map((original) => [
    newIds.get(table)?.get(original.xxx_id),
    ...getInsertFieldValues(table, fields, relink(table, original, newIds)),
  ]);
  // The rows are split to limit the values bound in one statement: with a batch size of 100, 250
  // documents take inserts of 100, 100 and 50.
  const batchSize = getBatchSize(table);
  const inserts: SqlStatement[] = [];
  for (let start = 0; start < values.length; start += batchSize) {
    const batch = values.slice(start, start + batchSize);
    inserts.push({
      sql: `INSERT INTO ${table} (${columns}) VALUES ${batch.map(() => places).join(', ')}`,
      parameters: batch.flat(),
    });
  }
  return inserts;
}

/** The row with links to the copies of its related documents. */
function relink(table: string, row: SqlRow, newIds: NewIds): SqlRow {
  // The originals keep their old links, as this changes a copy.
  const relinked = { ...row };
  for (const { name, relation } of getFields(table).filter(isRelation)) {
    const link = getLocalLink(name);
    // A link to a document that is not among the copied ones gets the default, since its old id
    // could belong to an unrelated row here.
    const newId = newIds.get(relation?.dbName ?? '')?.get(row[link]);
    relinked[link] = newId ?? DEFAULT_LOCAL_KEY_VALUE;
  }
  return relinked;
}
