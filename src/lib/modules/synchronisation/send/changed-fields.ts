import type { TableField } from '#lib/documents/config-document';
import type { DocumentRecord } from '#lib/documents/document-types';
import { getFieldColumns } from '#lib/storage/database/table-columns';
import { isSameField } from '#lib/synchronisation/exchanges/document-values';

/** What a back end is sent of a document that it doesn't show: nobody knows what others have made of the rest. */
export function pickChangedFields(
  fields: readonly TableField[],
  before: DocumentRecord,
  copy: DocumentRecord,
): DocumentRecord | undefined {
  const changed = fields.filter((field) => !isSameField(field, before, copy));
  const columns = ['xxx_id', 'xxx_table', 'xxx_last_update', ...changed.flatMap(getFieldColumns)];
  return changed.length === 0
    ? undefined
    : {
        ...Object.fromEntries(
          columns.filter((column) => column in copy).map((column) => [column, copy[column]]),
        ),
        xxx_fields: changed.map(({ name }) => name).join(),
      };
}
