import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { isRelation, isStructured } from '#lib/storage/database/table-columns';

/** Whether two documents say the same in a field, each in the way of its side. */
export function isSameField(
  field: TableField,
  one: DocumentRecord,
  other: DocumentRecord,
): boolean {
  return isSame(toText(one[field.name], field), toText(other[field.name], field));
}

/** Whether two texts of values say the same, though one side may write numbers otherwise. */
export function isSame(one: string, other: string): boolean {
  return one === other || (!!one && !!other && Number(one) === Number(other));
}

/** The value as a text, however it is stored. */
export function toText(value: unknown, field: TableField): string {
  if (isRelation(field)) {
    const key = getRelatedKey(value, field);
    return Number(key) <= 0 ? '' : String(key ?? '');
  }
  if (typeof value === 'boolean') {
    return String(Number(value));
  }
  if (typeof value === 'string') {
    return isStructured(field) ? normalizeJson(value) : value;
  }
  return value == null ? '' : JSON.stringify(value);
}

/** The key of a related document, which may stand there itself. */
export function getRelatedKey(value: unknown, { relation }: TableField): unknown {
  return typeof value === 'object' && value !== null
    ? (value as DocumentRecord)[StaticConfig.getUniqKey(relation?.dbName ?? '')]
    : value;
}

function normalizeJson(text: string): string {
  try {
    return JSON.stringify(JSON.parse(text));
  } catch {
    return text;
  }
}
