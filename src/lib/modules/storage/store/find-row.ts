import type { Observable } from 'rxjs';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { StoredDocument } from '#lib/storage/database/document-types';
import type { AccessStoreService } from './access-store.service';

/** Emits the row that has this local id now, or null when it was deleted. */
export function findRow(
  table: string,
  id: unknown,
  withRelations = false,
): Observable<StoredDocument | null> {
  const accessStoreService =
    StaticServiceAccessor.getService<AccessStoreService>('accessStoreService');
  return accessStoreService.getDocument(table, [{ key: 'xxx_id', value: id }], {}, withRelations);
}
