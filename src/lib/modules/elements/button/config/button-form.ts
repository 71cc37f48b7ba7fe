import { YES_OR_NO } from '#lib/config-forms/designer/form/common-panels';
import {
  choice,
  code,
  formOf,
  panel,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import type { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';

export const buttonForm = formOf<ButtonDefinitionAbstract>('Button', {
  left: [
    panel('Apparence', [
      translation('text', 'Texte du bouton'),
      code('evalText', 'Texte du bouton (evaluation)'),
      style('style', 'Style'),
      style('tapStyle', "Style pendant l'appui"),
      choice('textWrap', 'textWrap', YES_OR_NO),
      choice('textAlignment', 'textAlignment', [
        ['center', 'center'],
        ['left', 'left'],
        ['right', 'right'],
      ]),
      choice('buttonAlignment', 'buttonAlignment', [
        ['stretch', 'stretch'],
        ['center', 'center'],
        ['left', 'left'],
        ['right', 'right'],
      ]),
    ]),
  ],
  right: [panel('Tests automatiques', [code('atButton', 'Identifiant du bouton pour tests auto')])],
});
