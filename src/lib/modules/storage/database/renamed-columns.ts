import type { Migration, Migrations, TableField, Tables } from '#lib/documents/config-document';
import type { SqlRow, SqlStatement } from '#platform';
import { getPresentColumns } from './present-columns';
import { getLocalLink, sqlName } from './table-columns';

/** Where versions of rows are kept that know the columns by name: the table, its column, and the place in that. */
const KEPT_VERSIONS = [
  ['xxxRowsBefore', 'row', '$'],
  ['xxxExchanges', 'sent', '$.document'],
] as const;

/** The new names of the columns that the migration renames. */
export function getNewNames({ type, fields = [] }: Migration): Map<string, string> {
  const renamed = type === 'updateColumn' ? fields : [];
  return new Map(
    renamed.flatMap(({ name, oldName = name }) => [
      [oldName, name],
      [getLocalLink(oldName), getLocalLink(name)],
    ]),
  );
}

/**
 * Renames the columns in all that is kept about the rows, too: otherwise the next synchronisation would take them for
 * changed. What is unknown under the old name is what the row still has under the new one.
 */
export function getNotesRenamingStatements(
  migration: Migration,
  columns: SqlRow[],
): SqlStatement[] {
  const table = migration.tableName ?? '';
  const present = getPresentColumns(table, columns);
  const isThere = (notes: string) => getPresentColumns(notes, columns).size > 0;
  const renamed = [...getNewNames(migration)].filter(([oldName, name]) => oldName !== name);
  return renamed.flatMap(([oldName, name]) => [
    ...KEPT_VERSIONS.filter(([notes]) => isThere(notes)).map(([notes, version, place]) => {
      const [oldPath, path] = [oldName, name].map((each) => `'${place}.${sqlName(each)}'`);
      const value = present.has(name.toLowerCase())
        ? `(SELECT ${name} FROM ${sqlName(table)} WHERE xxx_id = ${notes}.localId)`
        : 'NULL';
      const type = `json_type(${version}, ${oldPath})`;
      return {
        sql: `UPDATE ${notes} SET ${version} = json_set(json_remove(${version}, ${oldPath}), ${path},
            json(IIF(${type} = 'null', json_quote(${value}), ${version} -> ${oldPath})))
          WHERE tableName = ? AND ${type} IS NOT NULL`,
        parameters: [table],
      };
    }),
    ...['xxxThumbnails', 'xxxWaitingFields'].filter(isThere).map((notes) => ({
      sql: `UPDATE OR REPLACE ${notes} SET field = ? WHERE tableName = ? AND field = ?`,
      parameters: [name, table, oldName],
    })),
  ]);
}

/**
 * The renamings that have to be made again, one for each table, given what the migrations that ran here make of the
 * tables. The device went back to a version of the project that has the old name: the column came back, and what was
 * typed since stands there.
 */
export function getRepeatedRenamings(
  migrations: Migrations,
  tables: Tables,
  columns: SqlRow[],
): Migration[] {
  return Object.values(tables).flatMap((table) => {
    const renamings = Object.values(migrations).filter(
      ({ type, tableName, disabled }) =>
        type === 'updateColumn' && tableName === table.name && !disabled,
    );
    const fields = renamings.flatMap((renaming, index) =>
      (renaming.fields ?? []).flatMap(({ name, oldName }) => {
        const newest = renamings
          .slice(index + 1)
          .reduce((last, later) => getNewNames(later).get(last) ?? last, name);
        const field = table.fields.find((each) => each.name === newest);
        return field ? [{ ...field, oldName }] : [];
      }),
    );
    const renaming: Migration = { id: '', type: 'updateColumn', tableName: table.name, fields };
    const formerNames = getFormerFields(renaming, table.fields, columns).map(({ name }) => name);
    const repeated = fields.filter(({ oldName = '' }) => formerNames.includes(oldName));
    return repeated.length > 0 ? [{ ...renaming, fields: repeated }] : [];
  });
}

/** The fields that a table has under their former names, too, although the given ones are all that it should have. */
export function getFormerFields(
  { type, tableName = '', fields = [] }: Migration,
  explained: readonly TableField[],
  columns: SqlRow[],
): TableField[] {
  const present = getPresentColumns(tableName, columns);
  explained.forEach(({ name }) => present.delete(name.toLowerCase()));
  return fields.flatMap(({ oldName, ...field }) =>
    type === 'updateColumn' && oldName && present.has(oldName.toLowerCase())
      ? [{ ...field, name: oldName }]
      : [],
  );
}
