/*
 * Gathers the read groups of all flows, compares those of each page by `priorityOf`, and returns
 * one French message for each priority that several of them share. An empty list means that no
 * page has such a clash.
 */
import type { Flow } from '#lib/documents/config-document';
import { priorityOf } from '#lib/dynamic/navigation/transition-manager.service';
import { routesOf } from './displayed-flow';

/** Names the pages to which every link fails, since two page groups hand them values at one priority. */
export function findEqualPriorities(flows: readonly Flow[]): string[] {
  const readers = flows.flatMap(({ name: flowName, pageGroups }) =>
    pageGroups.filter(({ type }) => type === 'read').map((group) => ({ flowName, group })),
  );
  // Each page is looked at once, however many groups name it, and empty names are left out.
  const routes = new Set(readers.flatMap(({ group }) => routesOf(group)).filter(Boolean));
  return [...routes].flatMap((route) => {
    const ofPage = readers.filter(({ group }) => routesOf(group).includes(route));
    return [...Map.groupBy(ofPage, priorityOf).values()]
      .filter((equal) => equal.length > 1)
      .map((equal) => {
        // Both groups may belong to one flow, which is then named once.
        const names = new Set(equal.map(({ flowName }) => `« ${flowName} »`));
        return (
          `Les liens vers la page « ${route} » échouent : les groupes de lecture de ` +
          `${[...names].join(' et ')} y ont la même priorité (${equal[0].group.usePriority ?? '–'})`
        );
      });
  });
}
