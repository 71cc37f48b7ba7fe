import { itemsOf, piece } from '#lib/config-forms/designer/form/form-definition';
import type { ButtonDefinitionAbstract } from '#lib/elements/framework/button-definition-abstract';

interface WithButton {
  button: Pick<ButtonDefinitionAbstract, 'actionList'> | null;
}

/** The button inside an element that may have one. */
export const nestedButton = itemsOf<WithButton>([
  piece('button', { kind: 'Button', title: 'Button', addText: 'Ajouter le bouton' }),
]);

/** Whether nothing would happen at a press. */
export function hasNoAction({ button }: WithButton): boolean {
  return !button?.actionList.actions.length;
}
