import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getLocalLink, isRelation, isStructured } from '#lib/storage/database/table-columns';
import { getRelatedKey } from '#lib/synchronisation/exchanges/document-values';

/**
 * Makes a document of the back end fit for a table, in place: it names related documents by their keys
 * only, since local links mean something on the device that made them.
 */
export function prepareRelations(fields: readonly TableField[], document: DocumentRecord): void {
  for (const field of fields) {
    const { name } = field;
    const value = document[name];
    if (isRelation(field)) {
      document[name] = getRelatedKey(value, field);
      delete document[getLocalLink(name)];
    } else if (typeof value === 'object' && value !== null && !isStructured(field)) {
      document[name] = JSON.stringify(value);
    }
  }
}
