import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { StaticConfig } from '#lib/config-management/state/static-config';
import { ConfigBrowserService } from '#lib/config-management/tree/config-browser.service';
import { collectPieces, findLineage } from '#lib/config-management/tree/pieces';
import { findColumns } from './known-names';

type Question = Pick<QuestionDefinitionAbstract, 'id' | 'key'>;

/** The columns that can keep the answer to a question on the page. */
export function findAnswerColumns(question: Question): string[] {
  return findColumns(findAnswerTable(question));
}

/** Says when nothing keeps the answer to a question. */
export function warnOfLostAnswer(question: Question): string | undefined {
  if (!question.key) {
    return "Sans clé, la réponse n'est pas enregistrée";
  }
  const table = findAnswerTable(question);
  const columns = findColumns(table);
  return columns.length > 0 && !columns.includes(question.key)
    ? `La table ${table} n'a pas de colonne « ${question.key} » : la réponse n'est pas enregistrée`
    : undefined;
}

/** The table in which a button of the form stores what was answered. */
function findAnswerTable({ id }: Question): string | undefined {
  const page = ConfigBrowserService.getPage(StaticConfig.currentState.value.currentRoute);
  const around = page ? findLineage(page, id ?? '') : [];
  // A collection is one answer, whatever it asks for.
  const form = around.slice(1).find(({ class: kind }) => kind === 'Form' || kind === 'Collection');
  const submission = collectPieces(form?.class === 'Form' ? form : []).find(
    (piece) => piece.class === 'SubmitForm' && piece.object['type'] === 'storeDB',
  );
  return submission?.object['database'] as string | undefined;
}
