import { itemsOf, piece } from '#lib/config-forms/designer/form/form-definition';

/** The button inside an element that may have one. */
export const nestedButton = itemsOf<{ button: object | null }>([
  piece('button', { kind: 'Button', title: 'Button', addText: 'Ajouter le bouton' }),
]);
