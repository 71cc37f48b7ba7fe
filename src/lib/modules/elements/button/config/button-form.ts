import {
  choice,
  code,
  formOf,
  line,
  note,
  panel,
  piece,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES, TEXT_WRAP, YES_OR_NO } from '#lib/config-forms/designer/form/general-items';
import type { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';
import { hasNoAction } from './nested-button';

export const buttonForm = formOf<ButtonDefinitionAbstract>({
  heading: 'Button',
  left: [
    panel('Apparence', [
      translation('text', 'Texte du bouton'),
      translation('evalText', 'Texte du bouton (evaluation)'),
      line(style('style', 'Style'), style('tapStyle', "Style pendant l'appui")),
      choice('textWrap', 'textWrap', YES_OR_NO, TEXT_WRAP),
      line(
        choice('textAlignment', 'textAlignment', [
          ['center', 'center'],
          ['left', 'left'],
          ['right', 'right'],
        ]),
        choice(
          'buttonAlignment',
          'buttonAlignment',
          [
            ['stretch', 'stretch'],
            ['center', 'center'],
            ['left', 'left'],
            ['right', 'right'],
          ],
          ON_PHONES,
        ),
      ),
    ]),
  ],
  right: [panel('Tests automatiques', [code('atButton', 'Identifiant du bouton pour tests auto')])],
  below: [
    piece('actionList', { kind: 'ActionList', title: 'Action List' }),
    note(
      'Sans action, rien ne se passe : « Link » ouvre une page, « SubmitForm » enregistre un formulaire',
      { shownWhen: (button) => hasNoAction({ button }) },
    ),
  ],
});
