/*
 * Lays out the designer's form for a dialog choice: its translated label, then the actions that it
 * runs.
 */
import { formOf, piece, translation } from '#lib/config-forms/designer/form/form-definition';
import type { DialogChoice } from '#lib/elements/dialog-choice/dialog-choice.definition';

export const dialogChoiceForm = formOf<DialogChoice>({
  below: [
    translation('label', 'label'),
    piece('actionList', { kind: 'ActionList', title: 'Action List' }),
  ],
});
