import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { parseJson } from '#lib/shared/utils/parse-json';
import { sortKeys } from '#lib/shared/utils/sort-keys';
import { isText } from '#lib/storage/database/column-value';
import { isRelation, isStructured } from '#lib/storage/database/table-columns';

/** Whether two documents say the same in a field, each in the way of its side. */
export function isSameField(
  field: TableField,
  one: DocumentRecord,
  other: DocumentRecord,
): boolean {
  const [value, otherValue] = [one[field.name], other[field.name]];
  const areNumbers = isNumber(value, field) || isNumber(otherValue, field);
  return isSame(toText(value, field), toText(otherValue, field), areNumbers);
}

/** Whether two texts of values say the same. Each side may write numbers in its way. */
export function isSame(one: string, other: string, areNumbers: boolean): boolean {
  const number = Number(one);
  // Of longer numbers, the last digits would not count.
  const isExact = Math.abs(number) <= Number.MAX_SAFE_INTEGER;
  return one === other || (areNumbers && !!one && !!other && isExact && number === Number(other));
}

/** Whether the back end may have kept only the first digits of a number. */
export function isRounded(field: TableField, sent: DocumentRecord, web: DocumentRecord): boolean {
  const [text, webText] = [sent, web].map((document) => toText(document[field.name], field));
  const [digits, webDigits] = [text, webText].map((each) => each.split('.')[1]?.length ?? 0);
  const difference = Math.abs(Number(text) - Number(webText));
  return isNumber(sent[field.name], field) && webDigits < digits && difference < 10 ** -webDigits;
}

/** Whether the value is a number, however it is written. A text that looks like one may begin with a zero that counts. */
export function isNumber(value: unknown, { type }: TableField): boolean {
  return typeof value === 'number' || !isText(type);
}

/** The value as a text, however it is stored. */
export function toText(value: unknown, field: TableField): string {
  if (isRelation(field)) {
    const key = getRelatedKey(value, field);
    return Number(key) <= 0 ? '' : String(key ?? '');
  }
  if (isStructured(field)) {
    const content = (typeof value === 'string' ? parse(value) : value) ?? {};
    // Some back ends make an empty list of an empty record.
    const isEmpty = typeof content === 'object' && Object.keys(content).length === 0;
    return isEmpty ? '' : JSON.stringify(content, sortKeys);
  }
  if (typeof value === 'boolean') {
    return String(Number(value));
  }
  if (typeof value === 'string') {
    // Requests end each line as the web has it, and many back ends take away the blanks around a text.
    return value.replace(/\r\n?/g, '\n').trim();
  }
  return value == null ? '' : JSON.stringify(value);
}

/** The key of a related document, which may stand there itself. */
export function getRelatedKey(value: unknown, { relation }: TableField): unknown {
  return typeof value === 'object' && value !== null
    ? (value as DocumentRecord)[StaticConfig.getUniqKey(relation?.dbName ?? '')]
    : value;
}

function parse(text: string): unknown {
  try {
    return parseJson(text);
  } catch {
    return text || null;
  }
}
