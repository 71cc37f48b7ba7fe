/*
 * Describes the designer form for a CheckCondition action, with labels and help in French. The
 * choice on type steers the rest: small predicates read the type of the edited action and decide
 * which fields and notes appear. Document checks get a database name and filters, the two sign-in
 * checks get credentials and explanations, and an evaluated value gets one expression. The
 * definition is plain data plus callbacks and runs no check itself.
 */
import type { CheckCondition } from '#lib/actions/check-condition/check-condition.action';
import {
  choice,
  code,
  formOf,
  line,
  note,
  pieces,
} from '#lib/config-forms/designer/form/form-definition';

/**
 * Pairs of description and outcome code, in that order, because the last note unpacks them as text
 * and outcome. The last row becomes the line: Online identification echouée : "online-error".
 */
const OUTCOMES = [
  ["Pas d'informaton de connexion user/mot de passe", 'nocredentials-error'],
  ['Offline non déjà identifié', 'offline-error'],
  ['Offline déjà identifié', 'offline-success'],
  ['Requete trop longue (>10 seconde) et non déjà identifié', 'timeout-error'],
  ['Requete trop longue (>10 seconde) et déjà identifié', 'timeout-success'],
  ['Online identification ok', 'online-success'],
  ['Online identification echouée', 'online-error'],
];

const findsDocument = ({ type }: CheckCondition) => type === 'documentExist';
const asksServer = ({ type }: CheckCondition) => type === 'UserAuthenticatedBasic';
/**
 * Wider than asksServer: for UserAuthenticatedCognito this is true and asksServer is false, so the
 * credentials show while both URL fields stay hidden. For UserAuthenticatedBasic both are true.
 */
const signsIn = (action: CheckCondition) =>
  asksServer(action) || action.type === 'UserAuthenticatedCognito';

/**
 * The first note is a callback since its wording depends on the type. The parentheses around its
 * conditional matter: without them the + would bind first, the condition would be a non-empty
 * string, and the text would shrink to a single full stop.
 */
export const checkConditionForm = formOf<CheckCondition>({
  heading: 'Check Condition',
  below: [
    choice('type', 'type', [
      ['Document existe en base de données', 'documentExist'],
      ['Valeur évaluée', 'evalValue'],
      ['Utilisateur authentifié (basique)', 'UserAuthenticatedBasic'],
      ['Utilisateur authentifié (cognito)', 'UserAuthenticatedCognito'],
    ]),
    code('databaseName', 'databaseName', { shownWhen: findsDocument }),
    pieces('filters', {
      title: 'filters',
      kinds: ['Filter'],
      addText: 'Ajouter un filtre',
      shownWhen: findsDocument,
    }),
    note(
      (action) =>
        "Cette action va permettre de vérifier que l'utilisateur est bien connecté, que l'on soit en ligne ou hors ligne.\n" +
        "A partir du login et du mot de passe indiqués, une requête va être executée sur l'URL" +
        (asksServer(action) ? '.' : ' cognito (indiquée dans la config globale/coginito).') +
        '\n1. Si la requête est un succès (200), l\'utilisateur sera enregistré en local storage (login + mdp hashé) pour de futures connexion hors ligne et l\'action renverra "success"' +
        '\n2. Si la requête renvoie une erreur (quelle qu\'elle soit, mauvais login/mdp ou pas d\'internet), on regarde dans le local storage voir si l\'utilisateur existe (login + mdp hashé), et on renvoie "success" ou "error" selon',
      { shownWhen: signsIn },
    ),
    line(
      code('username', "Username de l'utilisateur *", {
        shownWhen: signsIn,
        help:
          "Chemins évalués permettant de récupérer le login et le mot de passe de l'utilisateur\n" +
          "Le plus souvent du type 'accessStoreService.getData('username', 'static')'",
      }),
      code('password', "Mot de passe de l'utilisateur *", { shownWhen: signsIn }),
    ),
    line(
      code('checkUrl', 'Url permettant de vérifier le login/mdp', {
        shownWhen: asksServer,
        help:
          "Url permettant de vérifier  le login et le mot de passe de l'utilisateur\n" +
          'Pas forcément une url dédiée, peut être un GET vers une ressource (si possible avec un temps de réponse rapide)\n' +
          "Indiquer soit une url complète, soit juste un suffix qui sera ajouté à l'url de base du projet",
      }),
      code('checkUrlSuffix', "Suffix url (ajouté à l'url de base)", { shownWhen: asksServer }),
    ),
    note(
      [
        'Sorties de la fonction dans "resultComplement"',
        ...OUTCOMES.map(([text, outcome]) => `${text} : "${outcome}"`),
      ].join('\n'),
      { shownWhen: signsIn },
    ),
    code('evalValue', 'evalValue', { shownWhen: ({ type }) => type === 'evalValue' }),
  ],
});
