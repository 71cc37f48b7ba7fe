/*
 * Checks which warnings appear when an edit takes away a piece that others refer to. The table of
 * cases builds two configurations that differ by the piece `check` and compares the messages that
 * warnOfLostReferences gives for the pair. The last test keeps `check` in a different list to show
 * how far a condition looks.
 */
import type { StoredPiece } from '#lib/documents/config-document';
import { StaticConfig } from '#lib/config-management/model/state/static-config';
import { warnOfLostReferences } from './lost-references';
import {
  registerTestKinds,
  storedPage,
  storedPiece,
  useConfiguration,
} from './testing/test-configuration';

beforeEach(registerTestKinds);

const condition = (values: object) => storedPiece('ExecutionCondition', 'condition', values);
/**
 * The condition waits for `check` unless `values` say otherwise, since they are spread last and
 * win over the defaults.
 */
const save = (type: string, values?: object) =>
  storedPiece('Panel', 'save', {
    executionConditions: [condition({ type, actionId: 'check', ...values })],
  });
const check = storedPiece('Panel', 'check');

/**
 * Actions go into a list on page home and elements onto page other, so the route in brackets in a
 * warning tells where the piece was found.
 */
function configure(actions: StoredPiece[], elements: StoredPiece[]) {
  const actionList = storedPiece('ActionList', 'list', { actions });
  useConfiguration([
    storedPage('home', { elements: [storedPiece('Panel', 'button', { actionList })] }),
    storedPage('other', { elements }),
  ]);
  return StaticConfig.getWholeConfig();
}

it.each<{ name: string; piece: StoredPiece; isAction?: boolean; warnings: RegExp[] }>([
  {
    name: 'an action that waits for the removed one',
    piece: save('resultWithIdHasResult'),
    isAction: true,
    warnings: [/^Ne s'exécute pas.* : save \(home\)$/],
  },
  {
    name: 'no action that asks for a tag',
    piece: save('noResultWithTagHasResult'),
    isAction: true,
    warnings: [],
  },
  {
    name: 'no action whose condition is dismissed',
    piece: save('resultWithIdHasResult', { isDismissed: true }),
    isAction: true,
    warnings: [],
  },
  {
    name: 'an element that names the removed one',
    piece: storedPiece('Panel', 'drop-down', { reloadFormId: 'check' }),
    warnings: [/^Nomme un élément .* : drop-down \(other\)$/],
  },
  {
    name: 'no element that keeps what its form hides',
    piece: storedPiece('Panel', 'sender', { formId: 'check', dataType: 'ReloadList', listId: '' }),
    warnings: [],
  },
  {
    name: 'no element that names all',
    piece: storedPiece('Panel', 'bar', { listenToSynchroId: 'all' }),
    warnings: [],
  },
])('names $name', ({ piece, isAction, warnings }) => {
  const [actions, elements] = isAction ? [[piece], []] : [[], [piece]];
  // The calls run from left to right, and each puts a new configuration into the shared state
  // before reading it out. `check` is in the first and gone from the second.
  const [before, after] = [configure([check, ...actions], elements), configure(actions, elements)];
  const found = warnOfLostReferences(before, after);
  expect(found).toEqual(warnings.map((warning) => expect.stringMatching(warning) as string));
  // What was so before is nobody's doing now.
  expect(warnOfLostReferences(after, after)).toEqual([]);
});

// The action `check` exists in list-2 before and after the edit, so its id can be found. The
// condition of `save` is still reported, because it is compared with the actions of its own list,
// where `save` stands alone.
it('takes an action of another list for missing', () => {
  const elsewhere = storedPiece('ActionList', 'list-2', { actions: [check] });
  const holder = storedPiece('Panel', 'other-button', { actionList: elsewhere });
  const before = configure([], [holder]);
  const after = configure([save('resultWithIdHasResult')], [holder]);
  expect(warnOfLostReferences(before, after)).toHaveLength(1);
});
