import type { TableField } from '#lib/documents/config-document';
import { DEFAULT_API_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord } from '#lib/documents/document-types';
import { isDeleted } from '#lib/synchronisation/plan/compare-documents';
import { getMediaFields } from '#lib/synchronisation/plan/media-files';
import { isSameField, toText } from './document-values';

/** A version that left, and what the back end says of its document by now. */
interface ShownVersion {
  before?: DocumentRecord;
  sent: DocumentRecord;
  web: DocumentRecord;
  /** Whether the back end has answered it. */
  isAnswered: boolean;
}

/** The fields that no document of the back end named: when the version left, and now. */
interface UnnamedFields {
  then: readonly string[];
  now: readonly string[];
}

export interface UnsentFields {
  /** They leave again. */
  unsent: string[];
  /** The back end has no column for them yet. */
  waiting: string[];
}

/**
 * Finds what somebody wrote here and the back end doesn't have, though it has the rest of the version. Some back ends
 * don't name empty fields, and some get a column later than devices.
 */
export function findUnsentFields(
  fields: readonly TableField[],
  { before = {}, sent, web, isAnswered }: ShownVersion,
  unnamed: UnnamedFields,
): UnsentFields {
  if (isDeleted(web)) {
    return { unsent: [], waiting: [] };
  }
  const mediaFields = getMediaFields(fields);
  const missing = fields.filter(
    (field) =>
      !mediaFields.includes(field) &&
      !toText(web[field.name], field) &&
      !!toText(sent[field.name], field),
  );
  const isWaiting = ({ name }: TableField) => isAnswered && unnamed.now.includes(name);
  // What was answered and is empty now has been emptied, unless there was no column for it.
  // So has a link that says that there is none: whoever wrote that had the column.
  const isUnsent = (field: TableField) =>
    (unnamed.then.includes(field.name) && web[field.name] !== DEFAULT_API_KEY_VALUE) ||
    (!isAnswered && !(field.name in web) && !isSameField(field, before, sent));
  return {
    unsent: missing.filter((field) => !isWaiting(field) && isUnsent(field)).map(getName),
    waiting: missing.filter(isWaiting).map(getName),
  };
}

function getName({ name }: TableField): string {
  return name;
}
