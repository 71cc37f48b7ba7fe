import type { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import type { QuestionDefinitionAbstract } from '#lib/config-forms/definitions/question-definition-abstract';
import { choice, code, group, itemsOf, line, note, panel, slot, tick } from './form-definition';
import type { Choice, PanelDefinition } from './form-definition';
import { IdentityComponent } from './identity.component';
import { findAnswerColumns, warnOfLostAnswer } from './kept-answers';
import { OriginPanelComponent } from './origin-panel.component';

export const YES_OR_NO: readonly Choice[] = [
  ['Oui', true],
  ['Non', false],
];

export const TRUE_OR_FALSE: readonly Choice[] = [
  ['True', true],
  ['False', false],
];

/** For what the simulator can't show, which is a browser. */
export const ON_PHONES = {
  help: 'Sur un téléphone seulement : le simulateur ne le montre pas',
};

/** Of labels and buttons. A browser does it likewise where they have a style. */
export const TEXT_WRAP = { help: 'Sinon, un téléphone coupe ce qui dépasse la ligne' };

/** Of what is stored, and read by no screen. */
export const KEPT_ONLY = { help: "Seulement gardé : l'application n'en tient pas compte" };

/** The answers to all others are stored as they are. */
const CHANGING_KINDS = ['DropdownQuestion', 'MediaQuestion'];

const gridCell = itemsOf<ElementDefinitionAbstract>([
  group(
    'Element dans un Grid container',
    [line(code('colSpan', 'colSpan', ON_PHONES), code('rowSpan', 'rowSpan', ON_PHONES))],
    { shownWhen: ({ row, col }) => row || col },
  ),
]);

/** What the form of every piece begins with. */
export const generalItems = itemsOf([slot(IdentityComponent), slot(OriginPanelComponent)]);

/** A browser, and so the simulator, takes any text or number for a yes. */
export const ONLY_TRUE_ON_PHONES = 'Sur téléphone, seul « true » affiche cet élément';

/** What the forms of elements begin with. */
export const elementPanel: PanelDefinition<ElementDefinitionAbstract> = panel(
  'Informations générales et héritage',
  [
    slot(IdentityComponent),
    ...gridCell,
    line(
      code('dynamicCondition', "Condition dynamique d'affichage", {
        help: "Affiche l'élément uniquement si la condition est remplie",
      }),
      choice('checkConditionOnlyOnce', 'un seul Check', YES_OR_NO, {
        help: "Evalue la condition d'affichage uniquement au 1er affichage",
      }),
    ),
    note(ONLY_TRUE_ON_PHONES, { shownWhen: ({ dynamicCondition }) => dynamicCondition }),
    tick('updateOnEvent', "Actualiser l'élement à chaque évènement", {
      help: "Si coché, l'él&ment sur mis à jour (fonction update() appelée) à chaque DynamicEvent",
    }),
    slot(OriginPanelComponent),
  ],
  {
    isClosed: true,
    mark: ({ inheritData }) =>
      inheritData.isOrigin ? ' - Origne' : inheritData.origin ? ' - Cible' : '',
  },
);

/** What the forms of questions add. */
export const questionPanel: PanelDefinition<QuestionDefinitionAbstract> = panel(
  'Question - champs communs',
  [
    code('key', 'Clé de la Question (key)', { proposals: findAnswerColumns }),
    code('valueChange', 'Post traitement (eval)', {
      help:
        "Permet d'appliquer une modification à la valeur saisie par l'utilisateur.\n" +
        "Utiliser __value__ dans l'expression pour la valeur saisie",
    }),
    note('Sans effet ici : seuls une liste déroulante et un media ont un post traitement', {
      isWarning: true,
      shownWhen: ({ valueChange, pieceName }) => valueChange && !CHANGING_KINDS.includes(pieceName),
    }),
    code('defaultValue', 'defaultValue'),
    note(warnOfLostAnswer, { isWarning: true }),
  ],
);
