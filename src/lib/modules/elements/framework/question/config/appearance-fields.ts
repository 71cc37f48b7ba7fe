import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import {
  choice,
  itemsOf,
  line,
  style,
  translation,
} from '#lib/config-forms/designer/form/form-definition';
import type { ModelsDefinition } from '#lib/config-forms/designer/form/form-definition';

/** The style models that the forms of all questions offer. */
export const questionModels: ModelsDefinition = {
  item: 'models',
  models: [
    {
      name: 'Material Default',
      id: 'mat_default',
      values: {
        labelStyle: 'mat-question-title',
        containerStyle: 'mat-question-container',
        backgroundStyle: 'mat-question-bg',
        labelStyleError: 'mat-question-title-error',
        backgroundStyleError: 'mat-question-bg-error',
        buttonStyle: 'mat-media-button',
        style: 'mat-media-image',
      },
    },
    { name: 'Material Test', id: 'mat_test', values: {} },
  ],
};

/** How a question looks and tells its errors, which the forms of all questions offer. */
export const appearanceFields = itemsOf<QuestionDefinitionAbstract>([
  translation('label', 'label'),
  line(
    style('labelStyle', 'labelStyle', { isModelled: true }),
    style('backgroundStyle', 'backgroundStyle', { isModelled: true }),
  ),
  style('containerStyle', 'containerStyle', { isModelled: true }),
  line(
    style('labelStyleError', 'labelStyleError', { isModelled: true }),
    style('backgroundStyleError', 'backgroundStyleError', { isModelled: true }),
  ),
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
]);
