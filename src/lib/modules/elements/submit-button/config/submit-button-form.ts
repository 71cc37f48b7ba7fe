/*
 * Builds the designer's form of the submit button on top of that of a plain button, adding a panel
 * about which form is submitted and what happens when it is invalid.
 */
import { code, formOf, note, panel, tick } from '#lib/config-forms/designer/form/form-definition';
import { findIds, warnOfId } from '#lib/config-forms/designer/form/named-pieces';
import { buttonForm } from '#lib/elements/button/config/button-form';
import type { SubmitButton } from '#lib/elements/submit-button/submit-button.definition';

/**
 * The spread comes first so that `heading` and `right` replace those of the button; its own right
 * panels are then appended after the submit panel, or they would be lost.
 */
export const submitButtonForm = formOf<SubmitButton>({
  ...buttonForm,
  heading: 'Submit Button',
  right: [
    panel('Submit', [
      code(
        'useSpecificFormId',
        "Utiliser un id de form (et non le form parent) - id de form ou 'all'",
        {
          // A function, so the ids are looked up when proposals are asked for and not when the
          // module loads.
          proposals: () => ['all', ...findIds('Form')],
          help:
            "Utile dans le cas ou le bouton submit n'est pas dans le formulaire mais en dehors\n\n" +
            "Indiquer soit un id de form, soit 'all'\n\n" +
            "Si 'all' est indiqué, le bouton interceptera n'importe quel form de la page\n\n" +
            'Attention, si plusieurs forms sont sur la page, une erreur sera émise',
        },
      ),
      note(({ useSpecificFormId }) => warnOfId(useSpecificFormId), { isWarning: true }),
      tick(
        'executeActionsForInvalidForm',
        'Executer la liste des actions même si le form est invalid',
      ),
    ]),
    ...(buttonForm.right ?? []),
  ],
});
