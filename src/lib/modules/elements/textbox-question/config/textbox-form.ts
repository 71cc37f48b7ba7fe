import {
  choice,
  code,
  formOf,
  group,
  line,
  panel,
  style,
} from '#lib/config-forms/designer/form/form-definition';
import type { PanelDefinition } from '#lib/config-forms/designer/form/form-definition';
import { YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';
import type { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';

const validation: PanelDefinition<TextboxQuestion> = panel('Validation', [
  code('defaultValue', 'defaultValue'),
  line(code('minLength', 'minLength'), code('maxLength', 'maxLength')),
  choice('required', 'required', YES_OR_NO),
  choice('type', 'Type de valeurs', [
    ['Tous', 'any'],
    ['Nombre', 'number'],
    ['Téléphone', 'phone'],
  ]),
]);

const specificFields: PanelDefinition<TextboxQuestion> = panel('Question - champs spécifiques', [
  choice('keyboardType', 'keyboardType', [
    ['default', 'default'],
    ['datetime', 'datetime'],
    ['number', 'number'],
    ['url', 'url'],
    ['email', 'email'],
    ['phone', 'phone'],
  ]),
  choice('secure', 'secure', YES_OR_NO),
]);

export const textboxForm = formOf<TextboxQuestion>({
  heading: 'TextboxQuestion',
  left: [
    panel('Apparence', [questionModels, ...appearanceFields, style('textStyle', 'textStyle')]),
    validation,
  ],
  right: [specificFields],
});

/** The same questions about a text field that stands under its label. */
export const labelAndTextForm = formOf<TextboxQuestion>({
  heading: 'LabelAndTextQuestion',
  left: [
    panel('Apparence', [
      questionModels,
      group('Champs communs à toutes les questions', appearanceFields),
    ]),
    validation,
  ],
  right: [specificFields],
});
