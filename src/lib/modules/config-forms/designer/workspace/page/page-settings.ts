import type { PageBaseDefinition } from '#lib/config-forms/definitions/page-base.definition';
import {
  choice,
  code,
  formOf,
  panel,
  style,
  text,
  tick,
} from '#lib/config-forms/designer/form/form-definition';

/** What belongs to the page itself. */
export const pageSettings = formOf<PageBaseDefinition>('Page', {
  left: [
    panel('Modifier la page', [
      choice('backButtonBehavior', 'Comportement bouton retour arrière', [
        ['Revenir à la page précédente', 'default'],
        ["Quitter l'applicaton", 'closeApp'],
      ]),
      style('style', 'style'),
      code('modalHeight', 'Hauteur de la modale'),
    ]),
  ],
  right: [
    panel('', [
      tick('menu', 'Menu accessible'),
      tick('loginProtected', 'Page protégée par login'),
      text('comment', 'Commentaire'),
    ]),
  ],
});
