/*
 * Describes the designer's form for `GenerateDynamicData`. The chosen `dataType` decides which
 * settings appear below it: the form field and its value, or the list, its filter field and the
 * filter value. `UpdateElementsDisplay` brings up no further setting.
 */
import type { GenerateDynamicData } from '#lib/actions/generate-dynamic-data/generate-dynamic-data.action';
import { choice, code, formOf, line, note } from '#lib/config-forms/designer/form/form-definition';
import { findIds, warnOfId } from '#lib/config-forms/designer/form/named-pieces';

const forcesValue = ({ dataType }: GenerateDynamicData) => dataType === 'ForceFormFieldValue';
const reloadsList = ({ dataType }: GenerateDynamicData) => dataType === 'ReloadList';

/**
 * `evalValue` is bound twice under different labels, because it means a field's value in one case
 * and a filter in the other. The two conditions exclude each other, so at most one of the entries
 * is shown.
 */
export const generateDynamicDataForm = formOf<GenerateDynamicData>({
  heading: 'GenerateDynamicData',
  below: [
    choice('dataType', 'Type de donnée dynamique', [
      ['ForceFormFieldValue', 'ForceFormFieldValue'],
      ['UpdateElementsDisplay', 'UpdateElementsDisplay'],
      ['ReloadList', 'ReloadList'],
    ]),
    line(
      code('formId', 'id du formulaire devant être mis à jour', {
        shownWhen: forcesValue,
        // A function, so the ids are looked up when proposals are asked for and not when this
        // module loads.
        proposals: () => findIds('Form'),
      }),
      code('fieldKey', 'nom (key) du champ devant être mis à jour', { shownWhen: forcesValue }),
      code('evalValue', 'valeur évaluée', { shownWhen: forcesValue }),
    ),
    note(({ formId }) => warnOfId(formId), { isWarning: true, shownWhen: forcesValue }),
    line(
      code(
        'listId',
        'id de la liste devant être mise à jour (si pas précisé, toutes les listes sont mises à jour)',
        { shownWhen: reloadsList, proposals: () => findIds('ListBasic') },
      ),
      code('evalValue', 'Filtrer à appliquer (evalValue)', { shownWhen: reloadsList }),
      code('listFilterField', 'Champ à filtrer', { shownWhen: reloadsList }),
    ),
    note(({ listId }) => warnOfId(listId), { isWarning: true, shownWhen: reloadsList }),
  ],
});
