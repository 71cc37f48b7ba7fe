import { toList } from '#lib/config-management/model/global-pieces/transition-manager';
import type {
  Flow,
  FlowReadVariable,
  FlowWriteVariable,
  PageGroup,
} from '#lib/documents/config-document';

/** A flow by its variables, as the designer of one page sees it. */
export interface DisplayedFlow {
  readonly name: string;
  /** In the order in which the flow names them. */
  readonly properties: readonly FlowProperty[];
  /** Those that are stored, then the one for what is added. */
  readonly groups: readonly FlowGroup[];
}

export interface FlowProperty {
  readonly name: string;
  /** The name that it is stored under. */
  flowValue: string;
  readonly entries: readonly FlowPropertyEntry[];
}

export type FlowUse = 'read' | 'write' | 'delete';

/** One use that a page group makes of a flow variable. */
export interface FlowPropertyEntry {
  readonly type: FlowUse;
  readonly group: FlowGroup;
  pages: string[];
  flowType?: string;
  /** The key that the page reads, or where the value to write comes from. */
  targetValue?: unknown;
  evalDatabase?: string;
  evalId?: string;
  /** The name that is deleted. */
  value?: string;
}

/** What the uses of a page group have in common. */
export interface FlowGroup {
  readonly stored?: PageGroup;
  usePriority?: number | string;
  actionRefCondition?: string;
  /** Its variables in their order. Those without a name give no entry. */
  readonly uses: readonly FlowGroupUse[];
}

interface FlowGroupUse {
  readonly type: FlowUse;
  readonly variable?: FlowVariable;
  readonly entry?: FlowPropertyEntry;
}

type FlowVariable = FlowReadVariable | FlowWriteVariable | string;

const LISTS = {
  read: 'readVariables',
  write: 'writeVariables',
  delete: 'deleteVariables',
} as const;
const USES = Object.keys(LISTS) as FlowUse[];

export function toDisplayedFlow({ name, pageGroups }: Flow): DisplayedFlow {
  const groups = pageGroups.map(toFlowGroup);
  const entries = groups.flatMap(({ uses }) =>
    uses.flatMap(({ type, variable, entry }) =>
      entry ? { entry, name: nameOf(type, variable as FlowVariable) } : [],
    ),
  );
  const properties = [...Map.groupBy(entries, (each) => each.name)].map(([flowValue, uses]) => ({
    name: flowValue,
    flowValue,
    entries: uses.map(({ entry }) => entry),
  }));
  const added: FlowGroup = { usePriority: 1, actionRefCondition: '', uses: [] };
  return { name, properties, groups: [...groups, added] };
}

export function createEntry(type: FlowUse, { groups }: DisplayedFlow): FlowPropertyEntry {
  const group = groups[groups.length - 1];
  return type === 'delete'
    ? { type, group, pages: [], value: '' }
    : { type, group, pages: [], flowType: '', targetValue: '' };
}

/** Whether the group acts when the page is opened or left. */
export function concerns({ stored }: FlowGroup, route: string): boolean {
  return !!stored && routesOf(stored).includes(route);
}

/**
 * The flow with what was changed in its entries. All else stays, and everything keeps its place: of two
 * values for one variable, the later one wins.
 */
export function toFlow({ name, properties, groups }: DisplayedFlow): Flow {
  const places = new Map(
    properties.flatMap((property) => property.entries.map((entry) => [entry, property])),
  );
  const added = [...places.keys()].filter(({ group }) => !group.stored);
  const pageGroups: PageGroup[] = [];
  for (const { stored, usePriority, actionRefCondition, uses } of groups) {
    if (stored && !uses.some(({ entry }) => entry)) {
      pageGroups.push({ ...stored });
      continue;
    }
    for (const use of stored ? uses : added.map((entry) => ({ type: entry.type, entry }))) {
      const { type, variable, entry }: FlowGroupUse = use;
      const property = entry && places.get(entry);
      if (entry && !property) {
        continue;
      }
      const group = {
        ...(stored ?? { type }),
        usePriority: usePriority as number,
        actionRefCondition,
        routes: entry?.pages ?? routesOf(stored as PageGroup),
      };
      const list = LISTS[type];
      const home = findGroup(pageGroups, group) ?? addGroup(pageGroups, group);
      const changed = entry ? toVariable(entry, property as FlowProperty, variable) : variable;
      Object.assign(home, { [list]: [...(toList(home[list]) ?? []), changed] });
    }
  }
  return { name, pageGroups };
}

function toFlowGroup(stored: PageGroup): FlowGroup {
  const { usePriority, actionRefCondition } = stored;
  const uses: FlowGroupUse[] = [];
  const group: FlowGroup = { stored, usePriority, actionRefCondition, uses };
  for (const type of USES) {
    for (const variable of toList(stored[LISTS[type]]) ?? []) {
      const entry = nameOf(type, variable) ? toEntry(type, variable, group) : undefined;
      uses.push({ type, variable, entry });
    }
  }
  return group;
}

function toEntry(type: FlowUse, variable: FlowVariable, group: FlowGroup): FlowPropertyEntry {
  const entry = { type, group, pages: routesOf(group.stored as PageGroup) };
  if (typeof variable === 'string') {
    return { ...entry, value: variable };
  }
  const { type: flowType, key, value } = variable;
  return type === 'read'
    ? { ...entry, flowType, targetValue: key }
    : {
        ...entry,
        flowType,
        targetValue: value,
        ...(variable as FlowWriteVariable).databaseElement,
      };
}

/** The flow variable that is read, written or deleted. */
function nameOf(type: FlowUse, variable: FlowVariable): string {
  if (typeof variable === 'string') {
    return variable;
  }
  const name = type === 'read' ? variable.value : variable.key;
  return typeof name === 'object' ? '' : String(name || '');
}

function toVariable(
  { type, flowType, targetValue, value, evalDatabase, evalId }: FlowPropertyEntry,
  { name, flowValue }: FlowProperty,
  stored?: FlowVariable,
): FlowVariable {
  if (type === 'delete') {
    return value ?? '';
  }
  const others = stored as FlowReadVariable | FlowWriteVariable | undefined;
  if (type === 'read') {
    // A constant may be a number.
    const read = others && name === flowValue ? others.value : flowValue;
    return { ...others, key: targetValue, type: flowType, value: read } as FlowReadVariable;
  }
  const holdsElement = evalDatabase !== undefined || evalId !== undefined;
  return {
    ...others,
    key: flowValue,
    type: flowType,
    value: targetValue,
    ...(holdsElement && { databaseElement: { evalDatabase, evalId } }),
  } as FlowWriteVariable;
}

/** A group that says the same. One that writes can't pass another that writes for the same page. */
function findGroup(groups: PageGroup[], wanted: PageGroup): PageGroup | undefined {
  const routes = routesOf(wanted);
  for (const group of groups.toReversed()) {
    if (ruleOf(group) === ruleOf(wanted)) {
      return group;
    }
    const isBetween = [group, wanted].every(({ type }) => type === 'write');
    if (isBetween && routesOf(group).some((route) => routes.includes(route))) {
      return undefined;
    }
  }
  return undefined;
}

function addGroup(groups: PageGroup[], group: PageGroup): PageGroup {
  const added = { ...group, readVariables: [], writeVariables: [], deleteVariables: [] };
  groups.push(added);
  return added;
}

/** All that a group says apart from its variables. */
function ruleOf(group: PageGroup): string {
  const { type, usePriority, actionRefCondition, useType, exitMessage } = group;
  const texts = [usePriority, actionRefCondition, useType, exitMessage].map((value) =>
    String(value ?? ''),
  );
  return JSON.stringify([type, ...texts, ...routesOf(group).toSorted()]);
}

export function routesOf({ routes }: PageGroup): string[] {
  return (toList(routes) as string[] | undefined) ?? [];
}
