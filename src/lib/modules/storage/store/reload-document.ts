import { map } from 'rxjs';
import type { Observable } from 'rxjs';
import { StaticConfig } from '#lib/config-management/state/static-config';
import type { DocumentRecord, StoredDocument } from '#lib/documents/document-types';
import { findRow } from './find-row';

/**
 * Emits a copy of a document that was read a while ago, with what was stored since, or null when it
 * was deleted. In a document that is still current only the key of the back end is taken anew: the
 * configuration may have changed the rest on purpose.
 */
export function reloadDocument<Document extends StoredDocument>(
  document: Document,
): Observable<Document | null> {
  const { xxx_table, xxx_id, xxx_last_update } = document;
  return findRow(xxx_table, xxx_id, true).pipe(
    map((row) => {
      if (!row) {
        return null;
      }
      const uniqKey = StaticConfig.getUniqKey(xxx_table);
      const wasStoredSince =
        xxx_last_update !== undefined && xxx_last_update !== row.xxx_last_update;
      const news: DocumentRecord = wasStoredSince ? row : { [uniqKey]: row[uniqKey] };
      return { ...document, ...news };
    }),
  );
}
