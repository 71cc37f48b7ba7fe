import type { Flow } from '#lib/documents/config-document';
import { priorityOf } from '#lib/dynamic/navigation/transition-manager.service';
import { routesOf } from './displayed-flow';

/** Names the pages to which or from which every link fails, and what in the flows is the reason. */
export function findFailingLinks(flows: readonly Flow[]): string[] {
  return [...findEqualPriorities(flows), ...findMissingTypes(flows)];
}

/** Two page groups hand values to a page, and nothing says which comes first. */
function findEqualPriorities(flows: readonly Flow[]): string[] {
  const readers = flows.flatMap(({ name: flowName, pageGroups }) =>
    pageGroups.filter(({ type }) => type === 'read').map((group) => ({ flowName, group })),
  );
  const routes = new Set(readers.flatMap(({ group }) => routesOf(group)).filter(Boolean));
  return [...routes].flatMap((route) => {
    const ofPage = readers.filter(({ group }) => routesOf(group).includes(route));
    return [...Map.groupBy(ofPage, priorityOf).values()]
      .filter((equal) => equal.length > 1)
      .map((equal) => {
        const names = new Set(equal.map(({ flowName }) => quote(flowName)));
        return (
          `Les liens vers la page « ${route} » échouent : les groupes de lecture de ` +
          `${[...names].join(' et ')} y ont la même priorité (${equal[0].group.usePriority ?? '–'})`
        );
      });
  });
}

function findMissingTypes(flows: readonly Flow[]): string[] {
  return flows.flatMap(({ name, pageGroups }) =>
    pageGroups
      .filter(({ type }) => type === 'write')
      .flatMap((group) => {
        const variable = group.writeVariables?.find(({ type }) => !type);
        const routes = routesOf(group).filter(Boolean);
        return variable && routes.length > 0
          ? `Les liens depuis « ${routes.join(', ')} » échouent : la variable ${quote(variable.key)} de ${quote(name)} n'a pas de type`
          : [];
      }),
  );
}

/** What was just added has no name yet. */
function quote(name?: string): string {
  return `« ${name || '…'} »`;
}
