import type { SubmitForm } from '#lib/actions/submit-form/submit-form.action';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { StaticOnlineConfig } from '#lib/config-management/model/state/static-online-config';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { collectPieces, findLineage, piecesIn } from '#lib/config-management/online/tree/pieces';
import type { StoredPiece } from '#lib/documents/config-document';
import { isStructured } from '#lib/storage/database/table-columns';
import { findColumns, findTable } from './known-names';

type Question = Pick<QuestionDefinitionAbstract, 'id' | 'key'> & { readonly className?: string };

/** The types of columns that take the list which the answer to such a question is. */
const LIST_TYPES: Record<string, string | undefined> = {
  Collection: 'JSON',
  MediaQuestion: 'IMAGE, VIDEO ou JSON',
};

/** The columns that can keep the answer to a question on the page. */
export function findAnswerColumns(question: Question): string[] {
  return findColumns(findAnswerTable(question));
}

/** Says when nothing keeps the answer to a question. */
export function warnOfLostAnswer(question: Question): string | undefined {
  const { key } = question;
  if (!key) {
    return "Sans clé, la réponse n'est pas enregistrée";
  }
  const table = findAnswerTable(question);
  return warnOfLostKeys(table, [key]) ?? warnOfList(table, question);
}

/** Says which answers an action of the button in hand would lose. */
export function warnOfLostAnswers({
  type,
  database,
}: Pick<SubmitForm, 'type' | 'database'>): string | undefined {
  const form = findForm(StaticOnlineConfig.focusedElement?.value.raw?.object.id);
  return type === 'storeDB' && form
    ? warnOfLostKeys(database ?? undefined, findKeys(form))
    : undefined;
}

function warnOfLostKeys(table: string | undefined, keys: string[]): string | undefined {
  const columns = findColumns(table);
  const lost = columns.length > 0 ? keys.filter((key) => !columns.includes(key)) : [];
  return lost.length > 0
    ? `La table ${table} n'a pas de colonne pour : ${lost.join(', ')}. Ces réponses ne sont pas enregistrées`
    : undefined;
}

/** A list in a column for texts keeps the whole document from being saved. */
function warnOfList(table: string | undefined, { key, className }: Question): string | undefined {
  const field = findTable(table)?.fields.find(({ name }) => name === key);
  const types = LIST_TYPES[className ?? ''];
  return field && types && !isStructured(field)
    ? `La colonne ${key} de la table ${table} ne prend pas de liste : il lui faut le type ${types}`
    : undefined;
}

/** The table in which a button of the form stores what was answered. */
function findAnswerTable({ id }: Question): string | undefined {
  const submission = collectPieces(findForm(id ?? undefined)).find(
    (piece) => piece.class === 'SubmitForm' && piece.object.type === 'storeDB',
  );
  return submission?.object.database as string | undefined;
}

/** The form around an element of the page. A collection is one answer, whatever it asks for. */
function findForm(id: string | undefined): StoredPiece | undefined {
  const page = ConfigBrowserService.getPage(StaticConfig.currentState.value.currentRoute);
  const [, ...around] = page ? findLineage(page, id) : [];
  const nearest = around.find(({ class: kind }) => kind === 'Form' || kind === 'Collection');
  return nearest?.class === 'Form' ? nearest : undefined;
}

function findKeys({ object }: StoredPiece): string[] {
  return piecesIn(object.elements).flatMap((element) => [
    ...(element.object.key ? [element.object.key as string] : []),
    ...(element.class === 'Collection' ? [] : findKeys(element)),
  ]);
}
