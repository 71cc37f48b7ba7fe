/*
 * Looks up one row by its local key: the id is wrapped in a filter and handed to the document
 * store, whose observable is returned unchanged.
 */
import type { Observable } from 'rxjs';
import type { Filter } from '#lib/actions/helpers/filter/filter.definition';
import { StaticDecoder } from '#lib/config-management/decoder/static-decoder';
import { StaticServiceAccessor } from '#lib/shared/named-services/static-service-accessor';
import type { StoredDocument } from '#lib/storage/database/document-types';
import type { AccessStoreService } from '#lib/storage/store/access-store.service';

/** Emits the row that has this local id now, or null when it was deleted. */
export function findRow(
  table: string,
  id: unknown,
  withRelations = false,
): Observable<StoredDocument | null> {
  // The id goes into the filter without any check or conversion, whatever its type.
  const filter = StaticDecoder.createClass<Filter>('Filter', { key: 'xxx_id', value: id });
  return StaticServiceAccessor.getService<AccessStoreService>('accessStoreService').getDocument(
    table,
    [filter],
    {},
    withRelations,
  );
}
