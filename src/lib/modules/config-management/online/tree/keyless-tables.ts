import { DatabaseManager } from '#lib/config-management/model/global-pieces/database-manager';
import type { ProjectConfiguration, Table } from '#lib/documents/config-document';

type StoredSettings = ProjectConfiguration['globalConfig'];

/** The column that holds the key of a document on the back end, unless its table names another one. */
export const DEFAULT_KEY = 'api_id';

/** The column in which the key on the back end would stand, if the table has none of that name. */
export function findMissingKey({ uniqKey, fields }: Table): string | undefined {
  const column = uniqKey || DEFAULT_KEY;
  return fields.some(({ name }) => name === column) ? undefined : column;
}

/** Says which tables since an edit can't be synchronised. */
export function warnOfKeylessTables(before: StoredSettings, after: StoredSettings): string[] {
  const known = describeKeylessTables(before);
  return describeKeylessTables(after).filter((text) => !known.includes(text));
}

function describeKeylessTables({ object }: StoredSettings): string[] {
  return findTables(object.databaseManager?.object).flatMap((table) => {
    const column = findMissingKey(table);
    return column
      ? `La table « ${table.name} » ne peut pas être synchronisée : il lui manque la colonne « ${column} »`
      : [];
  });
}

/** Another designer may have stored migrations that fail. */
function findTables(schema: ConstructorParameters<typeof DatabaseManager>[0]): Table[] {
  try {
    return Object.values(new DatabaseManager(structuredClone(schema)).tables);
  } catch {
    return [];
  }
}
