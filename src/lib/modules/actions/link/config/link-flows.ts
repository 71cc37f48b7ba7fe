/*
 * Finds the flows that carry data from the page on screen to the route of a link, and words the
 * result for whoever edits that link. The current route comes from the shared
 * StaticConfig.currentState and the flows from the raw global configuration, so the same link may
 * be described differently on another page. Only the fixed route counts, not evalRoute.
 */
import type { Link } from '#lib/actions/link/link.action';
import type { ConfigPiece } from '#lib/config-forms/definitions/config-piece';
import { routesOf } from '#lib/config-forms/designer/workspace/flows/displayed-flow';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import type { Flow } from '#lib/documents/config-document';

/** Says which flows carry something along a link of the page on screen. A row without any opens an empty page. */
export function describeFlows(link: Link, around: object | undefined): string | undefined {
  const { actionRef } = link;
  const route = link.route ?? '';
  const { currentRoute } = StaticConfig.currentState.value;
  const names = findFlows(currentRoute, route, actionRef).map((name) => `« ${name} »`);
  if (names.length > 0) {
    return `Emporté vers « ${route} » par le flux : ${names.join(', ')}`;
  }
  // Without a matching flow, only a link placed in a PressAction gets a message; elsewhere the
  // result is undefined.
  return (around as Partial<ConfigPiece> | undefined)?.pieceName === 'PressAction'
    ? `Aucun flux ne va de « ${currentRoute} » à « ${route} » : la page s'ouvre sans la ligne. ` +
        'Les flux se créent dans « Config globale », sous « Transition manager ».'
    : undefined;
}

function findFlows(from: string, to: string, actionRef: string | null): string[] {
  const { transitionManager } = StaticConfig.globalConfigRaw.object;
  const flows: Flow[] = transitionManager?.object.flows ?? [];
  // One group has to read on the target and one has to write on the source. For a link without
  // actionRef, a write group with the condition 'copy' is passed over and one with an empty
  // condition matches.
  return flows
    .filter(
      ({ pageGroups }) =>
        pageGroups.some((group) => group.type === 'read' && routesOf(group).includes(to)) &&
        pageGroups.some(
          (group) =>
            group.type === 'write' &&
            routesOf(group).includes(from) &&
            (!group.actionRefCondition || group.actionRefCondition === actionRef),
        ),
    )
    .map(({ name }) => name);
}
