import type { Action } from '#lib/config-forms/definitions/action';
import {
  code,
  itemsOf,
  line,
  pieces,
  text,
  tick,
} from '#lib/config-forms/designer/form/form-definition';

const ACTIVATION_HELP =
  "Pour activer tout le temps, cocher la case 'Activé', pour désacactiver tout le temps, décocher la case " +
  "et laisser vide le champ 'Eval activation' et pour activer selon des condition, remplir 'Eval activation'\n\n" +
  'ATTENTION, ces conditions sont évaluées au lancement des actions et ne prennent donc pas en compte ' +
  "d'éventuels impacts des actions précédente\n\n" +
  'Dans ce cas utiliser une condition de réalisation pour une action';

/** What the forms of all actions begin with. */
export const actionItems = itemsOf<Action>([
  line(
    tick('activation', 'Activé ?', {
      help: ACTIVATION_HELP,
      freeValues: { activation: true, evalActivation: '' },
    }),
    code('evalActivation', 'Eval activation', {
      followsWith: 'activation',
      enabledWhen: ({ activation }) => !activation,
    }),
  ),
  line(text('name', 'Name'), code('queueGroup', 'queueGroup')),
  line(
    code('tag', 'tag', {
      help: 'Permet de grouper les actions par tag pour évaluer des execution conditions plus comples',
    }),
    code('queueOrder', 'queueOrder'),
  ),
  pieces('executionConditions', {
    kinds: ['ExecutionCondition'],
    addText: 'add executionConditions',
    firstValues: { type: 'resultWithIdHasResult', result: 'success' },
  }),
]);

/** An action that never runs is grey, one that asks an expression is striped. */
export function markOfAction({ activation, evalActivation }: Action): string {
  return activation ? '' : evalActivation ? 'eval-activation' : 'no-activation';
}
