/*
 * Compares the current settings with the new ones and writes each renamed column's new name, or a
 * link derived from it, into the keys of the questions that use it.
 */
import { findColumnUses } from '#lib/config-management/online/tree/column-uses';
import type { ProjectConfiguration } from '#lib/documents/config-document';
import { getLocalLink } from '#lib/storage/database/table-columns';
import { findChangedColumns } from './column-changes';
import type { ConfigurationDraft } from './configuration-draft';

/** Questions go on filling their columns when new settings give those other names. */
export function renameAnswers(
  draft: ConfigurationDraft,
  settings: ProjectConfiguration['globalConfig'],
): void {
  const { configuration } = draft;
  const renamed = findChangedColumns(configuration.globalConfig, settings).flatMap((column) =>
    column.newName ? [{ ...column, newName: column.newName }] : [],
  );
  // All new keys are worked out before the first edit, so when A becomes B and B becomes A, each
  // lookup still runs on the old names.
  const answers = renamed.flatMap(({ newName, ...column }) =>
    findColumnUses(configuration, column).questions.map(({ object }) => ({
      id: object.id as string,
      key: object.key === column.name ? newName : getLocalLink(newName),
    })),
  );
  answers.forEach(({ id, key }) => (draft.edit(id).object.key = key));
}
