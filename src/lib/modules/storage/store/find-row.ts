import type { Observable } from 'rxjs';
import type { StoredDocument } from '#lib/documents/document-types';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';

/** Emits the row that has this local id now, or null when it was deleted. */
export function findRow(
  table: string,
  id: unknown,
  withRelations = false,
): Observable<StoredDocument | null> {
  const accessStoreService = StaticServiceAccessor.getService('accessStoreService');
  return accessStoreService.getDocument(table, [{ key: 'xxx_id', value: id }], {}, withRelations);
}
