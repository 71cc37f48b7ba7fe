/*
 * Compares the stored settings with the new ones and words a question about the columns that pages
 * still use. Each changed column gives at most one line, and without any line there is no
 * question, so a change that touches no page passes in silence.
 */
import { findChangedColumns } from '#lib/config-management/online/editing/column-changes';
import type { ChangedColumn } from '#lib/config-management/online/editing/column-changes';
import type { Question } from '#lib/config-management/online/notices.service';
import { findColumnUses } from '#lib/config-management/online/tree/column-uses';
import { findPieces, listUses } from '#lib/config-management/online/tree/find-uses';
import type { ProjectConfiguration, StoredPiece } from '#lib/documents/config-document';

/** What the designer has to know before new settings rename or delete columns that pages name. */
export function describeChangedColumns(
  configuration: ProjectConfiguration,
  settings: ProjectConfiguration['globalConfig'],
): Question | undefined {
  // The first argument is the state before, the second the state after.
  const changed = findChangedColumns(configuration.globalConfig, settings);
  const lines = changed.flatMap((column) => describe(configuration, column));
  return lines.length > 0
    ? {
        title: 'Des pages se servent de ces colonnes',
        message: lines.join('\n'),
        isDeletion: changed.some(({ newName }) => !newName),
      }
    : undefined;
}

function describe(
  configuration: ProjectConfiguration,
  { table, name, newName }: ChangedColumn,
): string[] {
  const { questions, others } = findColumnUses(configuration, { table, name });
  // Pieces are compared by identity, so they have to come from this same configuration and not
  // from a copy.
  const list = (pieces: StoredPiece[]) =>
    listUses(findPieces(configuration, (piece) => pieces.includes(piece)));
  const column = `« ${name} » de la table « ${table} »`;
  // A column without a new name is deleted. Nothing can follow it then, so questions and other
  // uses are listed together.
  if (!newName) {
    const uses = [...questions, ...others];
    return uses.length > 0
      ? [`${column} disparaît avec son contenu. S'en servent : ${list(uses)}.`]
      : [];
  }
  // After a renaming the two groups differ: questions take the new name by themselves, the others
  // are left to the designer. An empty group gets no sentence.
  const sentences = [
    ...(questions.length > 0 ? [`Ces questions suivent : ${list(questions)}.`] : []),
    ...(others.length > 0 ? [`À corriger ensuite : ${list(others)}.`] : []),
  ];
  return sentences.length > 0 ? [`${column} devient « ${newName} ». ${sentences.join(' ')}`] : [];
}
