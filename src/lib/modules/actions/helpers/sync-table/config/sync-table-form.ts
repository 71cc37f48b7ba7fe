/*
 * Describes the form that edits a SyncTable: a tick that enables the table, and a group of
 * settings shown only while it is enabled. Conditions on the table's own values decide which
 * address fields and warnings appear. Taking the proposed pull address can fill in two more
 * addresses through completeAddresses.
 */
import type { SyncTable } from '#lib/actions/helpers/sync-table/sync-table.definition';
import {
  choice,
  code,
  formOf,
  group,
  line,
  note,
  tick,
} from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';

const isSent = ({ globalSync }: SyncTable) => !globalSync;

/** Only browsers say the key of a changed document in what they send. The address has to end with it, too. */
const lacksKey = ({ putUrl, putSuffix, putSuffixEvaluate }: SyncTable) => {
  // A whole address wins over the suffix. A suffix that is an expression counts as empty, because
  // its result is unknown while editing.
  const address = putUrl || (putSuffixEvaluate ? '' : putSuffix);
  // An empty address gives no warning: 'clients/' passes, 'clients' is reported.
  return !!address && !address.endsWith('/');
};

/** Whoever takes the proposed address has a back end that takes the others, too. */
function completeAddresses(table: SyncTable): void {
  const { name, pullSuffix, postSuffix, putSuffix, postUrl, putUrl } = table;
  // All four sending addresses have to be empty, so nothing typed by hand is overwritten. With the
  // name 'clients' and the pullSuffix 'clients/documents', postSuffix becomes 'clients' and
  // putSuffix 'clients/'.
  if (pullSuffix === `${name}/documents` && !(postSuffix || putSuffix || postUrl || putUrl)) {
    table.postSuffix = name;
    // The final slash is what lacksKey looks for.
    table.putSuffix = `${name}/`;
  }
}

export const syncTableForm = formOf<SyncTable>({
  below: [
    tick('enabled', ({ name }) => name ?? '', { isOwn: true }),
    group(
      '',
      [
        line(
          tick('globalSync', 'Chargement global', { isOwn: true }),
          tick('downloadPicturesAndThumbs', 'Télécharger les images complètes', {
            isOwn: true,
            help: 'Si coché, les images et les miniatures des documents seront téléchargés, sinon seulement les miniatures seront téléchargés',
          }),
          tick('deleteMissingElements', 'Supprimer localement les documents supprimés sur le web', {
            isOwn: true,
            help: "Si coché, les élements supprimé sur le back seront flaggés 'deleted'en base de donnée locale",
          }),
        ),
        line(
          code('pullSuffix', 'pullSuffix', {
            proposals: ({ name }) => [`${name}/documents`],
            // Two fields edit the same pullSuffix and their conditions exclude each other: this
            // one offers a proposal for plain text, the next one takes an expression.
            shownWhen: ({ pullSuffixEvaluate }) => !pullSuffixEvaluate,
            afterChange: completeAddresses,
          }),
          code('pullSuffix', 'pullSuffix', {
            shownWhen: ({ pullSuffixEvaluate }) => pullSuffixEvaluate,
          }),
          choice('pullSuffixEvaluate', 'Evaluer ?', YES_OR_NO),
        ),
        line(
          code('postSuffix', 'postSuffix', {
            proposals: ({ name }) => [`${name}`],
            shownWhen: isSent,
          }),
          code('putSuffix', 'putSuffix', {
            proposals: ({ name }) => [`${name}/`],
            shownWhen: isSent,
          }),
        ),
        code('pullUrl', 'pullUrl'),
        note(
          'Attention : sans pullSuffix ni pullUrl, cette table fait échouer toute la synchronisation',
          { isWarning: true, shownWhen: ({ pullSuffix, pullUrl }) => !pullSuffix && !pullUrl },
        ),
        line(
          code('postUrl', 'postUrl', { shownWhen: isSent }),
          code('putUrl', 'putUrl', { shownWhen: isSent }),
        ),
        note(
          "Attention : si l'adresse pour modifier ne finit pas par « / », un téléphone ne dit pas quel document il modifie, et en crée un autre",
          { isWarning: true, shownWhen: (table) => isSent(table) && lacksKey(table) },
        ),
      ],
      { shownWhen: ({ enabled }) => enabled },
    ),
  ],
});
