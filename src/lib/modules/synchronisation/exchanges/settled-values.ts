import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { isRelation, isStructured } from '#lib/storage/database/table-columns';
import { getMediaFields } from '#lib/synchronisation/plan/media-files';
import { isSameField } from './document-values';
import type { PendingVersion, WebVersion } from './sent-version';
import type { UnsentFields } from './unsent-fields';

/** What both sides hold of a version that didn't arrive as a whole: fields that are there, and others that never were. */
export function findSettledValues(
  { key, sent: { document } }: PendingVersion,
  { unsent }: UnsentFields,
  fields: readonly TableField[],
  webVersions: ReadonlyMap<unknown, WebVersion>,
): DocumentRecord {
  const web = webVersions.get(key)?.document ?? {};
  const mediaFields = getMediaFields(fields);
  const there = fields.filter(
    (field) =>
      field.name in web && !mediaFields.includes(field) && isSameField(field, document, web),
  );
  return Object.fromEntries([
    ...there.map(({ name }) => [name, document[name] ?? null]),
    ...unsent.map((name) => [name, null]),
  ]);
}

/**
 * What the back end has made of fields that left and have changed here since, such as a number with fewer digits. Nobody has
 * changed these there.
 */
export function findAdaptedValues(
  { key, sent: { document, time } }: PendingVersion,
  row: DocumentRecord,
  fields: readonly TableField[],
  webVersions: ReadonlyMap<unknown, WebVersion>,
): DocumentRecord {
  const web = webVersions.get(key);
  const adapted = fields.filter(
    (field) =>
      web?.time === time &&
      field.name in web.document &&
      !isStructured(field) &&
      !isRelation(field) &&
      !isSameField(field, document, row),
  );
  return Object.fromEntries(adapted.map(({ name }) => [name, web?.document[name]]));
}
