import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { getLocalLink } from '#lib/storage/database/table-columns';
import { findRow } from './find-row';
import { getKnownDocument, saysTheSame } from './known-document';

export interface ReloadedDocument {
  /** How the document is stored now. */
  row: StoredDocument;
  /** A copy of the document with what others stored since. */
  document: StoredDocument;
}

/**
 * Reads a document again that was read a while ago. What was changed in it since, by an expression for
 * example, stays changed. Emits null when it was deleted.
 */
export function reloadDocument(
  document: StoredDocument,
  stored = getKnownDocument(document)?.stored,
): Observable<ReloadedDocument | null> {
  const { xxx_table, xxx_id } = document;
  return findRow(xxx_table, xxx_id, true).pipe(
    map(
      (row) =>
        row && {
          row,
          document: structuredClone({
            ...document,
            ...row,
            ...getChanges(document, stored ?? guess(document, row)),
          }),
        },
    ),
  );
}

/** Nobody knows how the document was: one that is as old as its row was changed on purpose. */
function guess(document: StoredDocument, row: StoredDocument): DocumentRecord {
  const { xxx_table, xxx_last_update } = document;
  const isCurrent = xxx_last_update === undefined || xxx_last_update === row.xxx_last_update;
  const uniqKey = StaticConfig.getUniqKey(xxx_table);
  return isCurrent ? { ...row, [uniqKey]: document[uniqKey] } : document;
}

/** The columns of a relation only make sense together. */
function getChanges(document: StoredDocument, stored: DocumentRecord): DocumentRecord {
  const changed = new Set(
    Object.keys(document).filter((key) => !saysTheSame(stored[key], document[key])),
  );
  for (const { name } of StaticConfig.getRelations(document.xxx_table)) {
    const link = getLocalLink(name);
    if (changed.has(name) || changed.has(link)) {
      changed.add(name).add(link);
    }
  }
  return Object.fromEntries([...changed].map((key) => [key, document[key]]));
}
