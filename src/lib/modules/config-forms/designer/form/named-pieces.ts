import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { findPlace } from '#lib/config-management/online/editing/piece-places';
import { lacksAction } from '#lib/config-management/online/tree/lost-references';
import { ConfigBrowserService } from '#lib/config-management/online/tree/config-browser.service';
import { collectPieces } from '#lib/config-management/online/tree/pieces';

/** The list of a form, whose actions may not be stored yet. */
interface ActionHolder {
  actions?: { id: string }[] | null;
}

/** The ids of the pieces of a kind, first those of the page on screen. */
export function findIds(kind: string): string[] {
  const page = ConfigBrowserService.getPage(StaticConfig.currentState.value.currentRoute);
  const pieces = collectPieces([page, ...ConfigBrowserService.inheritPerimeter()]);
  const ids = pieces
    .filter((piece) => piece.class === kind)
    .map(({ object }) => object.id as string);
  return [...new Set(ids)];
}

/** Says when a piece names another one that isn't there. */
export function warnOfId(id: string | null): string | undefined {
  return id && id !== 'all' && !findPlace(StaticConfig.getWholeConfig(), id)
    ? `Aucun élément n'a l'id ${id}`
    : undefined;
}

/** The actions of the same list, whose results a condition of one of them can ask for. */
export function findActionIds(
  action: object | undefined,
  list: ActionHolder | undefined,
): string[] {
  return (list?.actions ?? []).filter((each) => each !== action).map(({ id }) => id);
}

/** Says when a condition never holds. */
export function warnOfActionId(
  condition: object,
  list: ActionHolder | undefined,
): string | undefined {
  return lacksAction(condition, list?.actions ?? [])
    ? "Aucune action de cette liste n'a cet id : l'action ne s'exécutera pas"
    : undefined;
}
