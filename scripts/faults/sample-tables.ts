import type { Migration } from '#lib/documents/config-document';

/** The project that the runs play: customers with pictures, and visits that link to them. */
export const TABLES = ['customer', 'visit'] as const;
export type TableName = (typeof TABLES)[number];

const text = (name: string) => ({ name, type: 'TEXT' as const });
const key = { name: 'api_id', type: 'INTEGER' as const };

const migrations: Record<string, Migration> = {
  '01': {
    id: '01',
    type: 'createTable',
    tableName: 'customer',
    fields: [key, text('label'), text('name'), text('note'), { name: 'photos', type: 'IMAGE' }],
  },
  '02': {
    id: '02',
    type: 'createTable',
    tableName: 'visit',
    fields: [
      key,
      text('label'),
      text('name'),
      text('note'),
      {
        name: 'customer',
        type: 'RELATION',
        relation: { dbName: 'customer', objectFieldName: 'customerData' },
      },
    ],
  },
};
export const SCHEMA = { migrations };

/** The settings of a synchronisation, with all pictures or only their thumbnails. */
export function getSynchronisation(downloadPicturesAndThumbs: boolean): object {
  return {
    username: "'ann'",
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
