/*
 * Describes the nested form for all flows of a project: a flow holds page groups, and a group
 * holds the variables it writes, reads or deletes. The type of a group decides which of these
 * lists is shown, and the type of a variable decides which of its value fields is. Hiding a field
 * removes nothing from the data; only changeType does that, when the type of a written variable
 * changes. Below the flows, a warning lists what findFailingLinks reports, one per line.
 */
import {
  choice,
  code,
  inner,
  itemsOf,
  line,
  names,
  note,
  records,
  text,
} from '#lib/config-forms/designer/form/form-definition';
import type { Choice } from '#lib/config-forms/designer/form/form-definition';
import type { TransitionManager } from '#lib/config-management/model/global-pieces/transition-manager';
import type {
  Flow,
  FlowReadVariable,
  FlowWriteVariable,
  PageGroup,
} from '#lib/documents/config-document';
import { routesOf } from './displayed-flow';
import { findFailingLinks } from './failing-links';
import { FORM_NAMES, findFlowValues } from './flow-names';

const own = { isOwn: true };
/** An emptied list is stored as one empty name, as it always was. */
const ownNames = (property: 'routes' | 'deleteVariables') => ({
  isOwn: true,
  // Acts only on a list whose length is 0; a group that has no such list at all stays without one.
  afterChange: (group: PageGroup) => {
    if (group[property]?.length === 0) {
      group[property] = [''];
    }
  },
});
const same = (...values: string[]): readonly Choice[] => values.map((value) => [value, value]);

/** An expression needs more room than a name. */
const isNamed = ({ type }: FlowWriteVariable) =>
  type === 'contextElement' || type === 'constantValue';

const readVariableItems = itemsOf<FlowReadVariable>([
  line(
    code('key', 'key', { isOwn: true, proposals: () => FORM_NAMES }),
    choice('type', 'Type', same('constantValue', 'storedVariable', 'loadDbDocFromLobalId'), own),
    text('value', 'value', { isOwn: true, shownWhen: ({ type }) => type === 'constantValue' }),
    code('value', 'storedVariable name', {
      isOwn: true,
      shownWhen: ({ type }) => type === 'storedVariable',
    }),
    code('table', 'table', {
      isOwn: true,
      shownWhen: ({ type }) => type === 'loadDbDocFromLobalId',
    }),
    code('id', 'local id', {
      isOwn: true,
      shownWhen: ({ type }) => type === 'loadDbDocFromLobalId',
    }),
  ),
]);

/**
 * Two fields edit the same value, and at most one of them is shown. The fields of databaseElement
 * appear when that object exists, not when the type says so, which is why changeType has to create
 * it as soon as the type is chosen.
 */
const writeVariableItems = itemsOf<FlowWriteVariable>([
  line(
    code('key', 'key', own),
    choice(
      'type',
      'Type',
      same('constantValue', 'contextElement', 'currentRoute', 'evalElement', 'databaseElement'),
      { isOwn: true, afterChange: changeType },
    ),
    code('value', 'value', {
      isOwn: true,
      // The key counts as well: a constantValue for 'formData.formType' proposes new, edit and
      // duplicate, one for 'note' proposes nothing.
      proposals: ({ type, key }) => findFlowValues(type, key),
      shownWhen: isNamed,
    }),
    code('value', 'value', {
      isOwn: true,
      // Covers evalElement and a variable whose type is not chosen yet, as a new record starts
      // without one.
      shownWhen: (variable) =>
        !isNamed(variable) &&
        variable.type !== 'databaseElement' &&
        variable.type !== 'currentRoute',
    }),
    inner(
      'databaseElement',
      itemsOf<NonNullable<FlowWriteVariable['databaseElement']>>([
        code('evalDatabase', 'evalDatabase', own),
        code('evalId', 'evalId', own),
      ]),
      { shownWhen: ({ databaseElement }) => databaseElement },
    ),
  ),
]);

const pageGroupItems = itemsOf<PageGroup>([
  line(
    choice('type', 'Type', same('write', 'read', 'delete', 'exit', 'preserve'), own),
    code('actionRefCondition', 'actionRef Condition', {
      isOwn: true,
      help: 'Condition actionRef pour enregistrer le flux. Correspond au champ actionRef du lien qui permet de quitter la page.',
      shownWhen: ({ type }) => type === 'write' || type === 'delete',
    }),
    code('usePriority', 'use Priority', {
      isOwn: true,
      help: '0 est la priorité la plus basse',
      shownWhen: ({ type }) => type === 'read',
    }),
    names('routes', 'routes', ownNames('routes')),
  ),
  records('writeVariables', {
    title: 'writeVariables',
    addText: 'Ajouter une writeVariable',
    createRecord: () => ({}),
    items: writeVariableItems,
    shownWhen: ({ type }) => type === 'write',
  }),
  records('readVariables', {
    title: 'readVariables',
    addText: 'Ajouter une readVariable',
    createRecord: () => ({}),
    items: readVariableItems,
    shownWhen: ({ type }) => type === 'read',
  }),
  names('deleteVariables', 'deleteVariable', {
    ...ownNames('deleteVariables'),
    // An exit group can delete variables too; a preserve group shows none of the three lists.
    shownWhen: ({ type }) => type === 'delete' || type === 'exit',
  }),
]);

/** The values that travel from page to page. */
export const flowItems = itemsOf<TransitionManager>([
  records('flows', {
    addText: 'Ajouter un flux',
    createRecord: (): Flow => ({ name: '', pageGroups: [] }),
    describe: ({ name }: Flow) => name,
    items: itemsOf<Flow>([
      text('name', 'Nom du flux', own),
      records('pageGroups', {
        title: 'PageGroups',
        addText: 'Ajouter un pageGroup',
        // The type is left open, so a new group shows only its type and its routes until one is
        // chosen.
        createRecord: () => ({ routes: [] }),
        // Empty parts are dropped before joining: type write, routes a and b and no condition give
        // "write a, b".
        describe: (group: PageGroup) =>
          [group.type, routesOf(group).join(', '), group.actionRefCondition]
            .filter(Boolean)
            .join(' '),
        items: pageGroupItems,
      }),
    ]),
  }),
  note(({ flows }) => findFailingLinks(flows).join('\n'), { isWarning: true }),
]);

/** Only some types read a document, and the route of the page has no value. */
export function changeType(variable: FlowWriteVariable): void {
  // Goes first for every type, so choosing databaseElement again starts with fresh fields and does
  // not carry over the earlier evalDatabase and evalId. The value is kept, except for
  // currentRoute: a constantValue 'a' that becomes an evalElement still holds 'a'.
  delete variable.databaseElement;
  if (variable.type === 'databaseElement') {
    variable.databaseElement = { evalDatabase: '', evalId: '' };
  } else if (variable.type === 'currentRoute') {
    delete variable.value;
  }
}
