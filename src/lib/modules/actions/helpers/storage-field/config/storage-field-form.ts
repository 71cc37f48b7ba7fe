/*
 * Lays out the form that edits a StorageField on one line: two names typed as code, then two
 * yes-or-no choices. 'fiedlInStore' is spelt as in the class.
 */
import type { StorageField } from '#lib/actions/helpers/storage-field/storage-field.definition';
import { choice, code, formOf, line } from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';

export const storageFieldForm = formOf<StorageField>({
  below: [
    line(
      code('fiedlInStore', 'Field in store'),
      code('fieldInForm', 'Field in form'),
      choice('saveInStorage', 'saveInStorage', YES_OR_NO),
      choice('crypted', 'crypted', YES_OR_NO),
    ),
  ],
});
