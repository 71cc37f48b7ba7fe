/*
 * Runs `findFailingLinks` on small flows and compares the exact French messages, with clashing
 * priorities before missing types. The builders set only what the two checks look at.
 */
import type { Flow, PageGroup } from '#lib/documents/config-document';
import { findFailingLinks } from './failing-links';

const reading = (routes: string[], usePriority: number | string): PageGroup => ({
  type: 'read',
  routes,
  usePriority: usePriority as number,
});
/**
 * Without `type`, the variable is one that makes links fail.
 */
const writing = (routes: string[], type?: string): PageGroup =>
  ({ type: 'write', routes, writeVariables: [{ key: 'site', type }] }) as PageGroup;
const flowOf = (name: string, ...pageGroups: PageGroup[]): Flow => ({ name, pageGroups });

// The first case has an untyped variable too, but its group names no page, so no link is
// concerned. In the second, priority 1 and the text '1' clash, and `visits` is named once although
// both groups for `home` are its own. The last shows `…` for names that are missing.
it.each<{ flows: Flow[]; faults: string[] }>([
  {
    flows: [
      flowOf(
        'visits',
        reading(['visit'], 1),
        reading(['home'], 1),
        writing(['home'], 'currentRoute'),
      ),
      flowOf('orders', reading(['visit', 'list'], 2), reading(['home'], 0), writing([])),
    ],
    faults: [],
  },
  {
    flows: [
      flowOf('visits', reading(['visit'], 1), reading(['home'], 1), reading(['home'], 1)),
      flowOf('orders', reading(['visit', 'list'], '1')),
    ],
    faults: [
      'Les liens vers la page « visit » échouent : les groupes de lecture de « visits » et « orders » y ont la même priorité (1)',
      'Les liens vers la page « home » échouent : les groupes de lecture de « visits » y ont la même priorité (1)',
    ],
  },
  {
    flows: [flowOf('visits', writing(['home', 'list']))],
    faults: [
      "Les liens depuis « home, list » échouent : la variable « site » de « visits » n'a pas de type",
    ],
  },
  {
    flows: [
      {
        pageGroups: [{ type: 'write', routes: ['home'], writeVariables: [{}] }],
      } as unknown as Flow,
    ],
    faults: ["Les liens depuis « home » échouent : la variable « … » de « … » n'a pas de type"],
  },
])('finds links that the flows make fail: $faults', ({ flows, faults }) => {
  expect(findFailingLinks(flows)).toEqual(faults);
});
