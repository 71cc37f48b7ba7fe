import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Table } from '#lib/documents/config-document';
import { getFieldColumns, getFields, isRelation, sqlName } from './table-columns';

export interface TableIndex {
  name: string;
  sql: string;
}

/** Documents are found by their key on the back end and by what they are related to. */
export function getIndexes({ name: table }: Table): TableIndex[] {
  const fields = getFields(table);
  const uniqKey = StaticConfig.getUniqKey(table);
  const columns = fields
    .filter((field) => isRelation(field) || field.name === uniqKey)
    .flatMap(getFieldColumns);
  return columns.map((column) => {
    const name = `xxx_index_${sqlName(table)}__${column}`;
    return { name, sql: `CREATE INDEX ${name} ON ${table} (${column})` };
  });
}
