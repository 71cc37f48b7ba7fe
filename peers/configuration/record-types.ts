import type { TableFieldType } from '#lib/documents/config-document';

const COLUMN_TYPES: Record<TableFieldType, true> = {
  RELATION: true,
  INTEGER: true,
  NUMERIC: true,
  REAL: true,
  'VARCHAR(60)': true,
  'VARCHAR(255)': true,
  TEXT: true,
  BOOLEAN: true,
  IMAGE: true,
  VIDEO: true,
  JSON: true,
};

/** The types that the records in these lists may have, apart from pieces. */
export const RECORD_TYPES: Record<string, { what: string; types: string[] }> = {
  fields: { what: 'column type', types: Object.keys(COLUMN_TYPES) },
  pageGroups: {
    what: 'type of page group',
    // The designer offers the last one, which does nothing.
    types: ['write', 'exit', 'read', 'delete', 'preserve'],
  },
  writeVariables: {
    what: 'type of variable to write',
    types: ['constantValue', 'contextElement', 'evalElement', 'databaseElement', 'currentRoute'],
  },
  readVariables: {
    what: 'type of variable to read',
    types: ['storedVariable', 'constantValue', 'loadDbDocFromLobalId'],
  },
};
