/*
 * Describes the designer's form for a time question: a translated label and the common appearance
 * fields, then whether an answer is required. Unlike the text questions, it has no right-hand
 * column.
 */
import {
  choice,
  formOf,
  panel,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';
import type { TimePickerDefinition } from '#lib/elements/time-picker-question/time-picker.definition';

export const timePickerForm = formOf<TimePickerDefinition>({
  heading: 'TimePicker',
  left: [
    panel('Apparence', [translation('label', 'label'), questionModels, ...appearanceFields]),
    panel('Validation', [choice('required', 'required', YES_OR_NO)]),
  ],
});
