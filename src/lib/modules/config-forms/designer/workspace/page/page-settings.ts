import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import {
  choice,
  code,
  itemsOf,
  line,
  style,
  text,
  tick,
} from '#lib/config-forms/designer/form/form-definition';

/** What belongs to the page itself. */
export const pageSettings = itemsOf<PageBaseDefinition>([
  line(
    choice('backButtonBehavior', 'Comportement bouton retour arrière', [
      ['Revenir à la page précédente', 'default'],
      ["Quitter l'applicaton", 'closeApp'],
    ]),
    tick('menu', 'Menu accessible'),
  ),
  line(style('style', 'style'), tick('loginProtected', 'Page protégée par login')),
  line(code('modalHeight', 'Hauteur de la modale'), text('comment', 'Commentaire')),
]);
