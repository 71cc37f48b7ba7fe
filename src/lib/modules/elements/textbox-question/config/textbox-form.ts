import { YES_OR_NO } from '#lib/config-forms/designer/form/common-panels';
import {
  choice,
  code,
  formOf,
  panel,
  style,
} from '#lib/config-forms/designer/form/form-definition';
import { appearanceFields } from '#lib/elements/question/config/appearance-fields';
import type { TextboxQuestion } from '#lib/elements/textbox-question/textbox-question.definition';

const ownPanels = formOf<TextboxQuestion>('TextboxQuestion', {
  left: [
    panel('Apparence', [style('textStyle', 'textStyle')]),
    panel('Validation', [
      code('defaultValue', 'defaultValue'),
      code('minLength', 'minLength'),
      code('maxLength', 'maxLength'),
      choice('required', 'required', YES_OR_NO),
      choice('type', 'Type de valeurs', [
        ['Tous', 'any'],
        ['Nombre', 'number'],
        ['Téléphone', 'phone'],
      ]),
    ]),
  ],
  right: [
    panel('Question - champs spécifiques', [
      choice('keyboardType', 'keyboardType', [
        ['default', 'default'],
        ['datetime', 'datetime'],
        ['number', 'number'],
        ['url', 'url'],
        ['email', 'email'],
        ['phone', 'phone'],
      ]),
      choice('secure', 'secure', YES_OR_NO),
    ]),
  ],
});

const [look, validation] = ownPanels.left;

export const textboxForm = {
  ...ownPanels,
  left: [panel(look.title, [...appearanceFields, ...look.fields]), validation],
};

/** The same questions about a text field that stands under its label. */
export const labelAndTextForm = {
  ...ownPanels,
  heading: 'LabelAndTextQuestion',
  left: [panel(look.title, [...appearanceFields]), validation],
};
