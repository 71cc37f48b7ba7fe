/*
 * Describes the designer's forms for two kinds of text question that share one definition type.
 * Both take the same `validation` panel and get their specific fields from one function. They
 * differ in how the appearance fields are arranged and in the setting passed for the keyboard
 * type.
 */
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
import { KEPT_ONLY, ON_PHONES, YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import {
  appearanceFields,
  questionModels,
} from '#lib/elements/framework/question/config/appearance-fields';
import type { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';

/**
 * One object serves both forms, so a change here shows in each. In the pairs of a choice, the text
 * comes first and the value second: "Nombre" stands for `number`, which `TextBoxComponent`
 * compares with.
 */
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

/**
 * `keyboard` applies to the keyboard type alone; `secure` is offered alike in both forms.
 */
const specificFields = (keyboard: { help: string }): PanelDefinition<TextboxQuestion> =>
  panel('Question - champs spécifiques', [
    choice(
      'keyboardType',
      'keyboardType',
      [
        ['default', 'default'],
        ['datetime', 'datetime'],
        ['number', 'number'],
        ['url', 'url'],
        ['email', 'email'],
        ['phone', 'phone'],
      ],
      keyboard,
    ),
    choice('secure', 'secure', YES_OR_NO),
  ]);

/**
 * Only this form offers `textStyle`, next to the appearance fields without a group around them.
 */
export const textboxForm = formOf<TextboxQuestion>({
  heading: 'TextboxQuestion',
  left: [
    panel('Apparence', [questionModels, ...appearanceFields, style('textStyle', 'textStyle')]),
    validation,
  ],
  right: [specificFields(KEPT_ONLY)],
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
  right: [specificFields(ON_PHONES)],
});
