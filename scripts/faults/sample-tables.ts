import type { Migration, TableField, TableFieldType } from '#lib/documents/config-document';

/** The project that the runs play: customers with pictures and films, and visits that link to them. */
export const TABLES = ['customer', 'visit'] as const;
export type TableName = (typeof TABLES)[number];

const text = (name: string) => ({ name, type: 'TEXT' as const });
const key = { name: 'api_id', type: 'INTEGER' as const };
const written = [
  text('label'),
  text('name'),
  text('note'),
  { name: 'hours', type: 'REAL' as const },
];
/** A column that some back ends get late. */
const remark = text('remark');

const migrations: Record<string, Migration> = {
  '01': {
    id: '01',
    type: 'createTable',
    tableName: 'customer',
    fields: [key, ...written, { name: 'photos', type: 'IMAGE' }, { name: 'films', type: 'VIDEO' }],
  },
  '02': {
    id: '02',
    type: 'createTable',
    tableName: 'visit',
    fields: [
      key,
      ...written,
      {
        name: 'customer',
        type: 'RELATION',
        relation: { dbName: 'customer', objectFieldName: 'customerData' },
      },
    ],
  },
};
const newColumns = TABLES.map((tableName, index): [string, Migration] => {
  const id = `0${index + 3}`;
  return [id, { id, type: 'addColumn', tableName, fields: [remark] }];
});

/** What a back end follows that gets a column late, until it does. */
export const EARLIER_SCHEMA = { migrations };
export const SCHEMA = { migrations: { ...migrations, ...Object.fromEntries(newColumns) } };

/** The fields of a table but for its key, all or those of some types. */
export function getFields(table: TableName, ...types: TableFieldType[]): TableField[] {
  const { fields = [] } = migrations[table === 'customer' ? '01' : '02'];
  return [...fields, remark].filter(
    ({ name, type }) => name !== key.name && (types.length === 0 || types.includes(type)),
  );
}

/** The settings of a synchronisation, with all pictures or only their thumbnails. */
export function getSynchronisation(user: string, downloadPicturesAndThumbs: boolean): object {
  return {
    username: `'${user}'`,
    password: "'secret'",
    tables: TABLES.map((name) => ({
      name,
      pullSuffix: `${name}/documents`,
      postSuffix: name,
      putSuffix: `${name}/`,
      downloadPicturesAndThumbs,
      deleteMissingElements: true,
    })),
  };
}
