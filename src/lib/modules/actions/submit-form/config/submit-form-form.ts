/*
 * Describes the designer form for submitting a form, whose fields depend on the chosen type.
 * Storing locally asks for the storage fields, storing in the database for the name of the
 * database or an expression for it. The data to add and the other documents to update carry no
 * such condition.
 */
import type { SubmitForm } from '#lib/actions/submit-form/submit-form.action';
import {
  choice,
  code,
  formOf,
  line,
  note,
  pieces,
  records,
} from '#lib/config-forms/designer/form/form-definition';
import { warnOfLostAnswers } from '#lib/config-forms/designer/form/kept-answers';
import { findTables } from '#lib/config-forms/designer/form/known-names';

/**
 * The list may be absent in a configuration, so that case is stripped before the type of one entry
 * is taken.
 */
type OtherDocument = NonNullable<SubmitForm['updateOtherDatabaseDocuments']>[number];

/**
 * While no type is chosen, neither this nor the test for 'storeLocal' holds, and both groups stay
 * hidden.
 */
const isDocument = ({ type }: SubmitForm) => type === 'storeDB';

export const submitFormForm = formOf<SubmitForm>({
  heading: 'Submit Form',
  below: [
    choice('type', 'type', [
      ['Enregistrement Base de données', 'storeDB'],
      ['Enregistrement dans le store', 'storeLocal'],
    ]),
    pieces('fields', {
      kinds: ['StorageField'],
      addText: 'Ajouter un Champ',
      shownWhen: ({ type }) => type === 'storeLocal',
    }),
    line(
      code('database', 'database', { shownWhen: isDocument, proposals: findTables }),
      code('evalDatabase', 'evalDatabase', { shownWhen: isDocument }),
    ),
    note(warnOfLostAnswers, { isWarning: true }),
    pieces('addDataToForm', {
      title: 'addDataToForm',
      kinds: ['ManageData'],
      addText: 'Ajouter un ManageData',
    }),
    records('updateOtherDatabaseDocuments', {
      title: 'updateOtherDatabaseDocuments',
      addText: 'Ajouter',
      hasParentBox: true,
      // A new entry has both keys from the start, matching the two inputs in `items`.
      createRecord: (): OtherDocument => ({ field: '', database: '' }),
      items: [
        line<OtherDocument>(
          code('field', 'field', { isOwn: true }),
          code('database', 'database', { isOwn: true }),
        ),
      ],
    }),
  ],
});
