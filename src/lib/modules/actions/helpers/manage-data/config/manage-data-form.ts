/*
 * Describes the designer's form for `ManageData`: the place to write, the value, the condition and
 * whether edits count too.
 */
import type { ManageData } from '#lib/actions/helpers/manage-data/manage-data.definition';
import { choice, code, formOf, line } from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';

/**
 * `value` and `evalValue` can both be filled in; the piece then writes the result of `evalValue`.
 */
export const manageDataForm = formOf<ManageData>({
  below: [
    line(code('evalKey', 'evalKey'), code('value', 'value')),
    line(code('evalValue', 'evalValue'), code('condition', 'condition (valeur évaluée)')),
    choice('doOnUpdate', 'doOnUpdate', YES_OR_NO, {
      help:
        'Uniquement pour les submitForm.\n' +
        'Si faux -> executé uniquement à la création, si vrai executé à la création à la modification',
    }),
  ],
});
