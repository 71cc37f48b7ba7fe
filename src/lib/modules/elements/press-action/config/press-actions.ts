/*
 * Offers two pieces to a designer form, one for a tap and one for a long press, both of the kind
 * 'PressAction'.
 */
import { itemsOf, piece } from '#lib/config-forms/designer/form/form-definition';
import type { PressAction } from '#lib/elements/press-action/press-action.definition';

/**
 * What an edited definition must hold for these items to fit it.
 */
interface Pressed {
  tapAction: PressAction | null;
  longPressAction: PressAction | null;
}

/** What a tap and a long press do. */
export const pressActions = itemsOf<Pressed>([
  piece('tapAction', {
    kind: 'PressAction',
    title: 'Tap Action',
    addText: 'Ajouter une tapAction',
  }),
  piece('longPressAction', {
    kind: 'PressAction',
    title: 'LongPress Action',
    addText: 'Ajouter une longPressAction',
  }),
]);
