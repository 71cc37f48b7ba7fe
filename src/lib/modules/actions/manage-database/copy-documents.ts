import { concatMap, defer, map, of } from 'rxjs';
import type { Observable } from 'rxjs';
import { DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { WriteResult } from '#lib/documents/document-types';
import { getFields, getLocalLink, isRelation } from '#lib/storage/database/table-columns';
import {
  getBatchSize,
  getInsertFieldQuestionMarkSQL,
  getInsertFieldSQL,
  getInsertFieldValues,
} from '#lib/storage/database/write-statements';
import type { SqlDatabase, SqlRow, SqlStatement, SqlValue } from '#platform';
import type { OlderDocuments } from './older-database';

// The check counts the copies: when one is missing, the whole transaction is undone.
const CREATE_IMPORTS = `CREATE TABLE IF NOT EXISTS xxxImports (
  id INTEGER PRIMARY KEY AUTOINCREMENT, databaseId TEXT UNIQUE,
  documents INTEGER, copies INTEGER, CHECK (copies = documents))`;

/** The local ids that the copies get, by table and by the ids of the originals. */
type NewIds = Map<string, Map<SqlValue, number>>;

/**
 * Copies all documents into the database or, when anything fails, none. What was copied before is
 * not copied again. Emits what became of each table.
 */
export function copyDocuments(
  { databaseId, rows }: OlderDocuments,
  target: SqlDatabase,
): Observable<WriteResult[]> {
  const preparation = [
    { sql: CREATE_IMPORTS },
    { sql: 'SELECT id FROM xxxImports WHERE databaseId = ?', parameters: [databaseId] },
    { sql: 'SELECT name, seq FROM sqlite_sequence' },
  ];
  return defer(() => target.transaction(preparation)).pipe(
    concatMap(([, imports, sequences]) => {
      if (imports.rows.length > 0) {
        return of([...rows].map(() => report(0)));
      }
      const lastIds = new Map(sequences.rows.map(({ name, seq }) => [name, Number(seq)]));
      return defer(() => target.transaction(getCopyStatements(databaseId, rows, lastIds))).pipe(
        map(() => [...rows.values()].map(({ length }) => report(length))),
      );
    }),
  );
}

function report(rows: number): WriteResult {
  return { result: 'success', message: '', rows };
}

function getCopyStatements(
  databaseId: string,
  rows: OlderDocuments['rows'],
  lastIds: Map<SqlValue, number>,
): SqlStatement[] {
  const tables = [...rows].map(([name, originals]) => ({
    name,
    originals,
    lastId: lastIds.get(name) ?? 0,
  }));
  const newIds: NewIds = new Map(
    tables.map(({ name, originals, lastId }) => [
      name,
      new Map(originals.map(({ xxx_id }) => [xxx_id, lastId + Number(xxx_id)])),
    ]),
  );
  const counts = tables.map(({ name }) => `(SELECT COUNT(*) FROM ${name} WHERE xxx_id > ?)`);
  const documents = tables.reduce((count, { originals }) => count + originals.length, 0);
  return [
    ...tables.flatMap(({ name, originals }) => getInserts(name, originals, newIds)),
    {
      sql: `INSERT INTO xxxImports (databaseId, documents, copies)
        VALUES (?, ?, ${['0', ...counts].join(' + ')})`,
      parameters: [databaseId, documents, ...tables.map(({ lastId }) => lastId)],
    },
  ];
}

function getInserts(table: string, originals: SqlRow[], newIds: NewIds): SqlStatement[] {
  const fields = getFields(table);
  const columns = `xxx_id, ${getInsertFieldSQL(fields)}`;
  const places = `(?, ${getInsertFieldQuestionMarkSQL(fields)})`;
  const values = originals.map((original) => [
    newIds.get(table)?.get(original.xxx_id),
    ...getInsertFieldValues(table, fields, relink(table, original, newIds)),
  ]);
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
  const relinked = { ...row };
  for (const { name, relation } of getFields(table).filter(isRelation)) {
    const link = getLocalLink(name);
    const newId = newIds.get(relation?.dbName ?? '')?.get(row[link]);
    relinked[link] = newId ?? DEFAULT_LOCAL_KEY_VALUE;
  }
  return relinked;
}
