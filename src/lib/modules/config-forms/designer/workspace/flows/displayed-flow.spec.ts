/*
 * Checks the way from a stored flow to its display by variables and back. Most cases go through
 * `save`, which displays a flow, applies a change and compares the page groups that come out. The
 * first block changes nothing and expects the same groups, apart from those that can be joined;
 * the second changes entries and expects only the groups concerned to differ. The builders fill in
 * all three variable lists, as `toFlow` does for the groups that it rebuilds.
 */
import type { Flow, PageGroup } from '#lib/documents/config-document';
import { createEntry, toDisplayedFlow, toFlow } from './displayed-flow';
import type { DisplayedFlow, FlowPropertyEntry } from './displayed-flow';

const group = (type: string, routes: string[], rest: Partial<PageGroup> = {}): PageGroup =>
  ({
    type,
    routes,
    readVariables: [],
    writeVariables: [],
    deleteVariables: [],
    ...rest,
  }) as PageGroup;
/**
 * The flow variable is the `key` here, while in `read` it is the `value` and the `key` belongs to
 * the page.
 */
const write = (...keys: string[]): Partial<PageGroup> => ({
  writeVariables: keys.map((key) => ({ key, type: 'constantValue', value: `${key} value` })),
});
const read = (...names: string[]): Partial<PageGroup> => ({
  readVariables: names.map((value) => ({ key: `its ${value}`, type: 'storedVariable', value })),
});
const flowOf = (...pageGroups: PageGroup[]): Flow => ({ name: 'visits', pageGroups });

/** Saves the flow after a change in its entries. */
function save(flow: Flow, change: (displayed: DisplayedFlow) => DisplayedFlow | void): PageGroup[] {
  // A change may edit the entries in place and return nothing, or return another flow, which then
  // takes precedence.
  const displayed = toDisplayedFlow(flow);
  return toFlow(change(displayed) ?? displayed).pageGroups;
}

const entriesOf = ({ properties }: DisplayedFlow, name: string): readonly FlowPropertyEntry[] =>
  properties.find((property) => property.name === name)?.entries ?? [];

function withEntry(
  flow: DisplayedFlow,
  name: string,
  type: 'read' | 'write',
  values: Partial<FlowPropertyEntry>,
): DisplayedFlow {
  // `createEntry` puts the entry in the last group, which has nothing stored, and that is how
  // `toFlow` knows it as added.
  const entry = { ...createEntry(type, flow), ...values };
  return { ...flow, properties: [...flow.properties, { name, flowValue: name, entries: [entry] }] };
}

describe('a flow that is saved untouched', () => {
  const element = { evalDatabase: "'visit'", evalId: 'id' };
  // Groups without any entry, such as `preserve`, are copied as they are, so the one without lists
  // gets none. The constant 5 is named "5" in the display but has to come back as a number. In the
  // last case the third group says the same as the first, yet can't join it: the second one also
  // writes for `home` and lies between them.
  it.each<{ holds: string; groups: PageGroup[] }>([
    {
      holds: 'every kind of group',
      groups: [
        group('write', ['home'], write('visit', 'site')),
        group('read', ['visit'], { ...read('visit', 'site.name'), usePriority: 2 }),
        group('delete', ['home'], { deleteVariables: ['visit'] }),
        group('exit', ['visit'], { deleteVariables: ['site'] }),
        group('preserve', ['list']),
        { type: 'preserve', routes: ['list'] } as unknown as PageGroup,
      ],
    },
    {
      holds: 'groups that differ in their condition, their priority or their use',
      groups: [
        group('write', ['home'], { ...write('visit'), actionRefCondition: 'edit' }),
        group('write', ['home'], { ...write('visit'), actionRefCondition: 'new' }),
        group('read', ['visit'], { ...read('visit'), usePriority: 1 }),
        group('read', ['visit'], { ...read('visit'), usePriority: 2 }),
        group('read', ['visit'], { ...read('visit'), usePriority: 3, useType: 'onlyFirst' }),
      ],
    },
    {
      holds: 'variables without a name, or with more than the entry shows',
      groups: [
        group('read', ['visit'], {
          readVariables: [
            { key: 'site', type: 'loadDbDocFromLobalId', table: 'site', id: 'siteId' },
            { key: 'limit', type: 'constantValue', value: 5 },
            { key: 'filter', type: 'constantValue', value: { state: 'todo' } },
            { key: 'visit', type: 'storedVariable', value: 'visit', table: 'visit', id: 'old' },
          ],
        }),
        group('write', ['visit'], {
          writeVariables: [
            { key: '', type: 'constantValue' },
            { key: 'visit', type: 'databaseElement', databaseElement: element },
            { key: 'none', type: 'constantValue', value: null },
          ],
          ...read('hidden'),
        }),
      ],
    },
    {
      holds: 'a value that a later group replaces',
      groups: [
        group('write', ['home'], write('visit')),
        group('write', ['home', 'list'], write('visit')),
        group('write', ['home'], write('visit')),
      ],
    },
  ])('keeps $holds', ({ groups }) => {
    // `toEqual` ignores keys that hold undefined, which `toFlow` sets for a priority or condition
    // that a group lacks.
    expect(save(flowOf(...groups), () => undefined)).toEqual(groups);
  });

  // Pages are sorted for the comparison only, so the joined group keeps the order of the first
  // one.
  it('joins groups that say the same, in whichever order they name their pages', () => {
    const first = group('read', ['visit', 'list'], { ...read('visit'), usePriority: 1 });
    const same = group('read', ['list', 'visit'], { ...read('site'), usePriority: 1 });
    expect(save(flowOf(first, same), () => undefined)).toEqual([
      group('read', ['visit', 'list'], { ...read('visit', 'site'), usePriority: 1 }),
    ]);
  });
});

describe('a change in the entries', () => {
  // All cases share this flow and build their expectations from it, so a change must replace an
  // array such as `pages` and not alter it in place.
  const flow = flowOf(
    group('write', ['home'], { ...write('visit', 'site'), actionRefCondition: 'edit' }),
    group('read', ['visit'], { ...read('visit', 'site'), usePriority: 1 }),
    group('delete', ['home'], { deleteVariables: ['visit'] }),
  );
  const [written, readGroup, deleted] = flow.pageGroups;

  it.each<{
    does: string;
    change: (displayed: DisplayedFlow) => DisplayedFlow | void;
    groups: PageGroup[];
  }>([
    {
      does: 'gives the variable another name, but not where it is deleted',
      // `visit` comes first because the first group names it first. Its write takes the new name
      // as `key` and its read as `value`, while a delete keeps the name held in its own entry.
      change: ({ properties }) => void (properties[0].flowValue = 'round'),
      groups: [
        {
          ...written,
          writeVariables: [
            { key: 'round', type: 'constantValue', value: 'visit value' },
            ...write('site').writeVariables!,
          ],
        },
        {
          ...readGroup,
          readVariables: [
            { key: 'its visit', type: 'storedVariable', value: 'round' },
            ...read('site').readVariables!,
          ],
        },
        deleted,
      ],
    },
    {
      does: 'moves one use to other pages, with the condition of its group',
      // The first use of `visit` is the write on `home`. Its new page makes another rule, so the
      // group splits in two, and `list` comes first because `visit` stood before `site`.
      change: (displayed) => void (entriesOf(displayed, 'visit')[0].pages = ['list']),
      groups: [
        { ...written, routes: ['list'], ...write('visit') },
        { ...written, ...write('site') },
        readGroup,
        deleted,
      ],
    },
    {
      does: 'removes a variable, and the groups that held nothing else',
      // The property takes its three uses along. The delete group held only one of them, so
      // nothing creates that group again.
      change: (displayed) => ({ ...displayed, properties: displayed.properties.slice(1) }),
      groups: [
        { ...written, ...write('site') },
        { ...readGroup, ...read('site') },
      ],
    },
    {
      does: 'adds to a group that says the same',
      // The added entry has priority 1 and an empty condition. The stored group has no condition
      // at all, which counts as the same, so `user` joins it.
      change: (displayed) =>
        withEntry(displayed, 'user', 'read', {
          pages: ['visit'],
          flowType: 'storedVariable',
          targetValue: 'its user',
        }),
      groups: [written, { ...readGroup, ...read('visit', 'site', 'user') }, deleted],
    },
    {
      does: 'adds a group',
      // No page is chosen yet, so no stored group matches and the new one goes to the end.
      change: (displayed) =>
        withEntry(displayed, 'user', 'write', { flowType: 'currentRoute', targetValue: undefined }),
      groups: [
        ...flow.pageGroups,
        group('write', [], {
          usePriority: 1,
          actionRefCondition: '',
          writeVariables: [{ key: 'user', type: 'currentRoute' }],
        }),
      ],
    },
  ])('$does', ({ change, groups }) => {
    expect(save(flow, change)).toEqual(groups);
  });
});
