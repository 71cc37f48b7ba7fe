/*
 * Turns a stored row into the copy that is sent, field by field according to type: links without a
 * target are emptied, JSON and media texts are read, and a missing key is taken out at the end.
 */
import { Injectable } from '@angular/core';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { TableField } from '#lib/documents/config-document';
import { DEFAULT_LOCAL_KEY_VALUE } from '#lib/documents/document-types';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { parseJson } from '#lib/shared/utils/parse-json';
import { getFields, getLocalLink } from '#lib/storage/database/table-columns';
import { isMissing } from '#lib/synchronisation/plan/organize-table';

/** Makes of a row what the back end is sent. */
@Injectable({ providedIn: 'root' })
export class PrepareDocumentService {
  /** A copy without what only means something here. */
  prepareForUpload(row: StoredDocument): DocumentRecord {
    // Callers go on using the row, so only this shallow copy is changed.
    const copy: DocumentRecord = { ...row };
    for (const field of getFields(row.xxx_table)) {
      const { name, type } = field;
      if (type === 'RELATION') {
        removeEmptyLink(copy, name);
      } else if (type === 'JSON' || type === 'IMAGE' || type === 'VIDEO') {
        copy[name] = readStructure(copy[name], field);
      }
    }
    const uniqKey = StaticConfig.getUniqKey(row.xxx_table);
    if (isMissing(copy[uniqKey])) {
      delete copy[uniqKey];
    }
    return copy;
  }
}

function removeEmptyLink(copy: DocumentRecord, field: string): void {
  const localLink = getLocalLink(field);
  // The link itself is still sent, as null, while its local column is left out altogether.
  if (copy[field] === DEFAULT_LOCAL_KEY_VALUE) {
    copy[field] = null;
  }
  if (copy[localLink] === DEFAULT_LOCAL_KEY_VALUE) {
    delete copy[localLink];
  }
}

/** Media become a list whose files are loaded later. Any other structure leaves as its JSON text. */
function readStructure(value: unknown, { type }: TableField): unknown {
  if (typeof value !== 'string') {
    return value;
  }
  try {
    const structure = parseJson(value);
    // A JSON field with '{"a":1}' stays that text, but '5' leaves as the number 5. Media lists
    // leave parsed.
    const isSentAsText = type === 'JSON' && typeof structure === 'object' && structure !== null;
    return isSentAsText ? value : structure;
  } catch {
    // Text that can't be parsed leaves as it is, and the document still goes.
    return value;
  }
}
