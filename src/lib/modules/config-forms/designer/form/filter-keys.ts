import type { TableField } from '#lib/documents/config-document';
import { convertPath } from '#lib/storage/database/select-statements';
import { getLocalLink, isRelation } from '#lib/storage/database/table-columns';
import { findTable } from './known-names';

/** What the filters of a table can compare. A related row is known by its own id. */
export function findFilterKeys(table: string | null | undefined): string[] {
  return getFields(table).flatMap((field) =>
    isRelation(field) ? [getRowKey(field), field.name] : field.name,
  );
}

/** A row has a local link only while the back end doesn't know the related one. */
export function warnOfLocalLink(
  table: string | null | undefined,
  key: string | null | undefined,
): string | undefined {
  const relation = getFields(table).find(
    (field) => isRelation(field) && getLocalLink(field.name) === key,
  );
  return (
    relation &&
    `« ${key} » ne vaut que jusqu'à la première synchronisation : ensuite, le filtre ne trouve plus rien. Pour filtrer avant et après : « ${getRowKey(relation)} »`
  );
}

function getRowKey({ name, relation }: TableField): string {
  const step = { tableName: relation?.dbName ?? '', field: name, objectFieldName: '' };
  return `${convertPath([step])}.xxx_id`;
}

function getFields(table: string | null | undefined): readonly TableField[] {
  return findTable(table)?.fields ?? [];
}
