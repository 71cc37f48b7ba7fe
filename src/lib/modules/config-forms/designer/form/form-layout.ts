import { Action } from '#lib/config-forms/definitions/action';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { ElementDefinitionAbstract } from '#lib/config-forms/definitions/element-definition-abstract';
import { actionItems } from '#lib/actions/framework/config/action-items';
import { group } from './form-definition';
import type { FormDefinition, FormItem, PanelDefinition } from './form-definition';
import { elementPanel, questionPanel } from './general-items';
import { KIND_FORMS } from './kind-forms';

// What a form holds depends on the kind alone, and the templates count on its items to stay the same.
const wholeLayouts = new Map<string, readonly FormItem[]>();
const partLayouts = new Map<string, readonly FormItem[]>();

/** The form of a piece that stands alone, with what all elements have. */
export function layoutWhole(piece: ConfigPiece): readonly FormItem[] {
  return once(wholeLayouts, piece, () => {
    const { hasNoGeneralPanel, left = [], right = [], below = [] } = findForm(piece);
    const isElement = piece instanceof ElementDefinitionAbstract;
    const isQuestion = isElement && piece.elementType === 'question';
    return [
      ...columns(
        [...(isElement && !hasNoGeneralPanel ? [elementPanel as PanelDefinition] : []), ...left],
        [...(isQuestion ? [questionPanel as PanelDefinition] : []), ...right],
      ),
      ...below,
    ];
  });
}

/** The form of a piece inside another one, whose general panel stands behind a button. */
export function layoutPart(piece: ConfigPiece): readonly FormItem[] {
  return once(partLayouts, piece, () => {
    const { heading, left = [], right = [], below = [] } = findForm(piece);
    const items = [...columns(left, right), ...below];
    if (!(piece instanceof Action)) {
      return items;
    }
    return [...actionItems, typeof heading === 'string' ? group(heading, items) : items].flat();
  });
}

export function findForm({ pieceName }: ConfigPiece): FormDefinition {
  return KIND_FORMS[pieceName] ?? {};
}

function columns(left: readonly PanelDefinition[], right: readonly PanelDefinition[]): FormItem[] {
  return left.length + right.length > 0 ? [{ item: 'columns', columns: [left, right] }] : [];
}

function once(
  layouts: Map<string, readonly FormItem[]>,
  { pieceName }: ConfigPiece,
  create: () => readonly FormItem[],
): readonly FormItem[] {
  const layout = layouts.get(pieceName) ?? create();
  layouts.set(pieceName, layout);
  return layout;
}
