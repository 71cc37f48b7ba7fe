/*
 * Defines the fields with which one use of a flow variable is edited, and those of the page group
 * it belongs to, looked up by the kind of use: read, write or delete. The conditions run against
 * the entry or group being drawn, so the same lists serve all of them. A field can be changed only
 * while its group is not stored yet or concerns the page on screen. For a write, the chosen type
 * also decides which value fields appear.
 */
import {
  choice,
  code,
  itemsOf,
  names,
  text,
} from '#lib/config-forms/designer/form/form-definition';
import type { Choice, FormItem } from '#lib/config-forms/designer/form/form-definition';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { concerns } from './displayed-flow';
import type { FlowGroup, FlowPropertyEntry, FlowUse } from './displayed-flow';
import { FORM_NAMES, findFlowValues } from './flow-names';

/** The uses of other pages are shown, and can be removed. */
const isOfPage = (group: FlowGroup) =>
  !group.stored || concerns(group, StaticConfig.currentState.value.currentRoute);

const own = {
  isOwn: true,
  enabledWhen: ({ group }: FlowPropertyEntry) => isOfPage(group),
};
const ownOfGroup = { isOwn: true, enabledWhen: isOfPage };

/**
 * An entry without a type gets a first choice that carries that same missing value, so the prompt
 * matches what the entry holds; once a type is set, the prompt is left out.
 */
const typesOf =
  (...types: string[]) =>
  ({ flowType }: FlowPropertyEntry): readonly Choice[] => [
    ...(flowType ? [] : [['Sélectionner un type', flowType] as const]),
    ...types.map((type) => [type, type] as const),
  ];
const isOfContext = ({ flowType }: FlowPropertyEntry) => flowType === 'contextElement';
const isDocument = ({ flowType }: FlowPropertyEntry) => flowType === 'databaseElement';

const pages = names<FlowPropertyEntry>('pages', 'Pages', own);

/** The fields of a use, and those of its page group. */
export const entryItems: Record<FlowUse, readonly FormItem[]> = {
  read: itemsOf<FlowPropertyEntry>([
    pages,
    choice('flowType', 'Type', typesOf('constantValue', 'storedVariable'), own),
    code('targetValue', 'Value', { ...own, proposals: () => FORM_NAMES }),
  ]),
  write: itemsOf<FlowPropertyEntry>([
    pages,
    choice(
      'flowType',
      'Type',
      typesOf('constantValue', 'contextElement', 'currentRoute', 'evalElement', 'databaseElement'),
      own,
    ),
    code('targetValue', 'Value', {
      ...own,
      proposals: ({ flowType }) => findFlowValues(flowType),
      shownWhen: isOfContext,
    }),
    code('targetValue', 'Value', {
      ...own,
      // Complements the field above, which edits the same targetValue: constantValue, evalElement
      // and an entry still without a type land here, while currentRoute gets no value field.
      shownWhen: (entry) =>
        !isOfContext(entry) && !isDocument(entry) && entry.flowType !== 'currentRoute',
    }),
    code('evalDatabase', 'evalDatabase', { ...own, shownWhen: isDocument }),
    code('evalId', 'evalId', { ...own, shownWhen: isDocument }),
  ]),
  delete: itemsOf<FlowPropertyEntry>([pages, code('value', 'Value', own)]),
};

export const groupItems: Record<FlowUse, readonly FormItem[]> = {
  read: itemsOf<FlowGroup>([
    text('usePriority', 'UsePriority', { ...ownOfGroup, help: '0 est la priorité la plus basse' }),
  ]),
  write: itemsOf<FlowGroup>([code('actionRefCondition', 'ActionRef condition', ownOfGroup)]),
  delete: [],
};
