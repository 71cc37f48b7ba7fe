/*
 * Builds the panels that the forms of elements and questions have in common. Each is declared
 * through a whole form with an empty heading, of which only one side is kept: the left for
 * elements, the right for questions. The type argument names the definition class whose properties
 * the fields are about.
 */
import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { choice, code, formOf, panel, tick } from './form-definition';

/**
 * Pairs of the label that is shown and the value that is stored, which is a real boolean and not a
 * text.
 */
export const YES_OR_NO = [
  ['Oui', true],
  ['Non', false],
] as const;

/** What the forms of all elements begin with. */
export const elementPanels = formOf<ElementDefinitionAbstract>('', {
  left: [
    panel('Informations générales et héritage', [
      code(
        'dynamicCondition',
        "Condition dynamique d'affichage",
        "Affiche l'élément uniquement si la condition est remplie",
      ),
      choice(
        'checkConditionOnlyOnce',
        'un seul Check',
        YES_OR_NO,
        "Evalue la condition d'affichage uniquement au 1er affichage",
      ),
      tick(
        'updateOnEvent',
        "Actualiser l'élement à chaque évènement",
        "Si coché, l'él&ment sur mis à jour (fonction update() appelée) à chaque DynamicEvent",
      ),
    ]),
  ],
}).left;

/**
 * Only the panels of the right side are exported; the empty heading is dropped with the rest of
 * the form.
 */
export const questionPanels = formOf<QuestionDefinitionAbstract>('', {
  right: [
    panel('Question - champs communs', [
      code('key', 'Clé de la Question (key)'),
      code(
        'valueChange',
        'Post traitement (eval)',
        "Permet d'appliquer une modification à la valeur saisie par l'utilisateur.\n" +
          "Utiliser __value__ dans l'expression pour la valeur saisie",
      ),
      code('defaultValue', 'defaultValue'),
    ]),
  ],
}).right;
