import { YES_OR_NO } from '#lib/config-forms/designer/form/common-panels';
import {
  choice,
  code,
  formOf,
  panel,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import type { LabelDefinition } from '#lib/elements/label/label.definition';

export const labelForm = formOf<LabelDefinition>('Label', {
  left: [
    panel('Apparence', [
      translation('text', 'Texte'),
      code('evalText', 'Eval text'),
      style('style', 'Style'),
      choice('horizontalAlignment', 'horizontalAlignment', [
        ['center', 'center'],
        ['left', 'left'],
        ['right', 'right'],
      ]),
      choice('verticalAlignment', 'verticalAlignment', [
        ['middle', 'middle'],
        ['top', 'top'],
        ['bottom', 'bottom'],
      ]),
      choice('textWrap', 'textWrap', YES_OR_NO),
    ]),
  ],
  right: [panel('Tests automatiques', [code('atLabel', 'Identifiant du label')])],
});
