import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { isRelation, sqlName } from '#lib/storage/database/table-columns';
import type { LocalTable } from '#lib/synchronisation/plan/organize-table';
import type { SyncRun } from '#lib/synchronisation/run/sync-run';
import type { SqlStatement } from '#platform';
import { toText } from './document-values';

// A project may have a new field before its back end has it. What users write there leaves with its document, and the
// back end ignores it. So the table `xxxMissingFields` remembers which fields the back end does not show.

const CREATE_MISSING_FIELDS = `CREATE TABLE IF NOT EXISTS xxxMissingFields (
  tableName TEXT PRIMARY KEY, fields TEXT) WITHOUT ROWID`;

/** Of fields in which nobody has written anything, or taken a picture. */
const EMPTY_TEXTS = ['', 'null', '[]'];

/**
 * Has values leave again that the back end could not take when they left: it shows their field by now, and nothing
 * there. Answers whether there may be any.
 */
export async function claimUntakenValues(
  run: SyncRun,
  { table, documents: [row] }: LocalTable,
  webDocuments: readonly DocumentRecord[],
): Promise<boolean> {
  if (!row || webDocuments.length === 0) {
    return false;
  }
  // The configuration may name some that the database lacks.
  const fields = table.fields.filter(({ name }) => name in row);
  const missing = fields
    .map(({ name }) => name)
    .filter((name) => !webDocuments.some((document) => name in document));
  const [, { rows }] = await run.database.transaction([
    { sql: CREATE_MISSING_FIELDS },
    { sql: 'SELECT fields FROM xxxMissingFields WHERE tableName = ?', parameters: [table.name] },
  ]);
  const before = rows.length > 0 ? (JSON.parse(String(rows[0].fields)) as string[]) : [];
  const newFields = fields.filter(({ name }) => before.includes(name) && !missing.includes(name));
  if (missing.join() !== before.join()) {
    await run.database.transaction([
      ...newFields.flatMap((field) => getClaimStatements(table.name, field, webDocuments)),
      {
        sql: 'INSERT OR REPLACE INTO xxxMissingFields VALUES (?, ?)',
        parameters: [table.name, JSON.stringify(missing)],
      },
    ]);
  }
  return newFields.length > 0;
}

/** The rows count as changed in this field. */
function getClaimStatements(
  table: string,
  field: TableField,
  webDocuments: readonly DocumentRecord[],
): SqlStatement[] {
  const uniqKey = StaticConfig.getUniqKey(table);
  const emptyKeys = webDocuments
    .filter((document) => EMPTY_TEXTS.includes(toText(document[field.name], field)))
    .map((document) => document[uniqKey]);
  const column = sqlName(field.name);
  const isFilled = isRelation(field)
    ? `${column} > 0`
    : `IFNULL(${column}, '') NOT IN (${EMPTY_TEXTS.map((text) => `'${text}'`).join()})`;
  const rows = `FROM ${sqlName(table)} WHERE ${isFilled} AND xxx_deleted = 0
    AND ${sqlName(uniqKey)} IN (SELECT value FROM json_each(?1))`;
  const keys = JSON.stringify(emptyKeys);
  return [
    {
      sql: `UPDATE ${sqlName(table)} SET ${column} = ${column} WHERE xxx_id IN (SELECT xxx_id ${rows})`,
      parameters: [keys],
    },
    {
      sql: `UPDATE xxxRowsBefore SET row = json_remove(row, ?2)
        WHERE tableName = ?3 AND localId IN (SELECT xxx_id ${rows})`,
      parameters: [keys, `$."${field.name}"`, table],
    },
  ];
}
