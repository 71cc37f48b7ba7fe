/*
 * Describes the panel in which the designer edits the styles of a question, and where and when its
 * errors appear. Only the fields of the panel are exported, so that other forms can place them
 * among their own, while the form around them stays local.
 */
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import {
  choice,
  formOf,
  panel,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';

/**
 * The export below takes the first panel on the left, so a panel put before this one would be
 * exported in its place.
 */
const appearance = formOf<QuestionDefinitionAbstract>('', {
  left: [
    panel('Apparence', [
      translation('label', 'label'),
      style('labelStyle', 'labelStyle'),
      style('backgroundStyle', 'backgroundStyle'),
      style('containerStyle', 'containerStyle'),
      style('labelStyleError', 'labelStyleError'),
      style('backgroundStyleError', 'backgroundStyleError'),
      choice('errorPosition', "Position du message d'erreur", [
        ['Au dessus en dehors', 'beforeOut'],
        ['Au dessus dedans', 'beforeIn'],
        ['Au dessous en dehors', 'afterOut'],
        ['Au dessous dedans', 'afterIn'],
      ]),
      choice('displayErrorOn', "Affichage de l'erreur", [
        ['Touché (touhed)', 'touched'],
        ['Modifié (dirty)', 'dirty'],
        ['Formulaire soumis (submitted)', 'submitted'],
        ['Jamais', 'never'],
      ]),
    ]),
  ],
});

/** How a question looks and tells its errors, which the forms of all questions offer. */
export const appearanceFields = appearance.left[0].fields;
