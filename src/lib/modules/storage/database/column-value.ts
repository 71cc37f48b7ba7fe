import type { TableFieldType } from '#lib/documents/config-document';
import { toNumber } from '#lib/shared/utils/parse-json';

const TEXT_TYPES: (TableFieldType | undefined)[] = ['TEXT', 'VARCHAR(255)', 'VARCHAR(60)'];
const UNCONVERTED_TYPES: (TableFieldType | undefined)[] = ['BOOLEAN', 'JSON', 'IMAGE', 'VIDEO'];

export function isText(type: TableFieldType | undefined): boolean {
  return TEXT_TYPES.includes(type);
}

/** The value in the form that a column of this type gives it: SQLite tells 5 from the text 5. */
export function toColumnValue(type: TableFieldType | undefined, value: unknown): unknown {
  if (isText(type)) {
    return String(value);
  }
  const isNumber = !Array.isArray(value) && !isNaN(value as number);
  if (!isNumber || UNCONVERTED_TYPES.includes(type)) {
    return value;
  }
  return typeof value === 'string' ? toNumber(value) : Number(value);
}
