import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getLocalLink, isRelation } from '#lib/storage/database/table-columns';
import {
  isNumber,
  isSame,
  isSameField,
  toText,
} from '#lib/synchronisation/exchanges/document-values';
import { getMediaFields, readMediaEntries } from './media-files';
import { mergePictures } from './merge-pictures';
import type { NamePicture } from './merge-pictures';

/** A document that has changed on both sides since they held the same. */
export interface ChangedVersions {
  before: DocumentRecord;
  here: DocumentRecord;
  there: DocumentRecord;
  /** Whose change counts where both have changed one field. */
  isHereLater: boolean;
}

export interface MergedVersion {
  document: DocumentRecord;
  /** Whether it has something that the back end lacks. */
  isAhead: boolean;
  /** Whether it has pictures that this device lacks. */
  isIncomplete: boolean;
  /** What somebody wrote into a field that both sides have changed, and that is gone now. */
  replaced?: DocumentRecord;
}

/** Each field counts for itself: it is as the side left it that has changed it. What is not there stays as it is here. */
export function mergeVersions(
  fields: readonly TableField[],
  { before, here, there, isHereLater }: ChangedVersions,
  getName: NamePicture,
): MergedVersion {
  const document = { ...here };
  let isAhead = false;
  let isIncomplete = false;
  let replaced: DocumentRecord | undefined;
  const mediaFields = getMediaFields(fields);
  for (const field of fields) {
    const { name } = field;
    if (mediaFields.includes(field) && name in there) {
      const lists = [before, here, there].map((version) => readMediaEntries<never>(version[name]));
      const pictures = mergePictures(lists, getName);
      document[name] = pictures.entries;
      isAhead ||= pictures.isAhead;
      isIncomplete ||= pictures.isIncomplete;
      continue;
    }
    const [textHere, textThere] = [getLocalText(here, field), toText(there[name], field)];
    const isChangedHere = textHere !== getLocalText(before, field);
    const isChangedThere = name in there && !isSameField(field, before, there);
    if (isChangedHere && isChangedThere && !isSameField(field, here, there)) {
      (replaced ??= {})[name] = (isHereLater ? there : here)[name];
    }
    if (isChangedHere && (isHereLater || !isChangedThere)) {
      isAhead ||= !(name in there) || !isSame(textHere, textThere, isNumber(here[name], field));
    } else if (isChangedThere) {
      document[name] = there[name];
      delete document[getLocalLink(name)];
    }
  }
  return { document, isAhead, isIncomplete, replaced };
}

/** A relation and its local link are one value: the link leads to a document that the back end doesn't know yet. */
function getLocalText(document: DocumentRecord, field: TableField): string {
  const localId = isRelation(field) ? Number(document[getLocalLink(field.name)]) : 0;
  return toText(document[field.name], field) || (localId > 0 ? `local ${localId}` : '');
}
