/*
 * Describes the form in which the designer edits a Form piece. The style stands on the left; on
 * the right are the use of page data and the running of actions on changes of value, with the
 * waiting time before they run. The list of those actions comes below.
 */
import {
  choice,
  code,
  formOf,
  line,
  panel,
  piece,
  style,
} from '#lib/config-forms/designer/form/form-definition';
import type { Form } from '#lib/elements/form/form.definition';

export const formForm = formOf<Form>({
  heading: 'Form',
  left: [panel('Apparence', [style('style', 'Style')])],
  right: [
    panel('Gestion des données', [
      choice(
        'usePageData',
        'Utilisation des PageData pour initialiser le form',
        [
          ['Utiliser', true],
          ['Ne pas utiliser', false],
        ],
        {
          help:
            "Choisir 'Ne pas utiliser' dans le cas d'un sous formulaire permettant par exemple uniquement l'ajout d'un\n" +
            'élément lié (liste dynamique)',
        },
      ),
    ]),
    panel("Enregistrement au fil de l'eau", [
      line(
        choice('executeActionsOnValueChange', "Execution d'actions au changement de valeur", [
          ['Executer les actions', true],
          ['Ne rien executer', false],
        ]),
        code('valueChangeDebouceTime', 'Debouce time'),
      ),
    ]),
  ],
  below: [
    piece('actionList', {
      kind: 'ActionList',
      title: 'Actions executéees à la modification du formulaire',
      // The list follows the choice made above: true shows its editor, and false hides it, as no
      // change of value would then run the actions.
      shownWhen: ({ executeActionsOnValueChange }) => executeActionsOnValueChange,
    }),
  ],
});
