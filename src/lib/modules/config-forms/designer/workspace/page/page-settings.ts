/*
 * Describes the form for a page's own settings as data: which fields there are, how they are
 * grouped in lines, and when some of them appear. The page form hands this description to the
 * generic form items, so a new setting needs an entry here and no template. Each first argument is
 * the name of the property that the field edits.
 */
import type {
  BackgroundImage,
  PageBaseDefinition,
} from '#lib/config-forms/definitions/page-base.definition';
import { getAssetChoices } from '#lib/config-forms/designer/form/asset-choices';
import {
  choice,
  code,
  itemsOf,
  line,
  lines,
  piece,
  style,
  texts,
  tick,
} from '#lib/config-forms/designer/form/form-definition';
import type { Choice } from '#lib/config-forms/designer/form/form-definition';
import { ON_PHONES } from '#lib/config-forms/designer/form/general-items';

/**
 * Each pair is the label, then the value that is stored. The same list serves new pages and the
 * change of kind below.
 */
export const PAGE_KINDS: readonly Choice[] = [
  ['Scroll', 'PageScrollView'],
  ['Basic', 'PageBasic'],
  ['Modal', 'PageModal'],
];

/** What belongs to the page itself. */
export const pageSettings = itemsOf<PageBaseDefinition>([
  piece('backgroundImage', {
    kind: 'Picture',
    title: 'Image de fond',
    addText: 'Ajouter une image',
    items: itemsOf<BackgroundImage>([
      line(
        code('path', 'Image de fond : URL'),
        choice('asset', 'Image de fond : asset', getAssetChoices),
      ),
    ]),
  }),
  line(
    choice('backButtonBehavior', 'Comportement bouton retour arrière', [
      ['Revenir à la page précédente', 'default'],
      ['Revenir sur une page parmis celles indiquées', 'restricPages'],
      ['Executer des actions', 'executeActions'],
      ["Quitter l'applicaton", 'closeApp'],
    ]),
    tick('menu', 'Menu accessible'),
  ),
  texts('backButtonRestricPages', {
    title: 'Retour sur les pages',
    addText: 'Ajouter une page',
    placeholder: 'page',
    // Follows the value chosen above as it is being edited. The spelling has to stay equal to that
    // of the choice, or the list of pages would never appear.
    shownWhen: ({ backButtonBehavior }) => backButtonBehavior === 'restricPages',
  }),
  piece('backButtonActionList', {
    kind: 'ActionList',
    title: 'Action List',
    // Tied to its choice in the same way, so at most one of the two extra fields is there at a
    // time.
    shownWhen: ({ backButtonBehavior }) => backButtonBehavior === 'executeActions',
  }),
  line(style('style', 'style'), choice('pageType', 'Changer type de page', PAGE_KINDS)),
  line(
    code('modalHeight', 'Hauteur de la modale', ON_PHONES),
    tick('loginProtected', 'Page protégée par login'),
  ),
  lines('comment', 'Commentaire'),
]);
