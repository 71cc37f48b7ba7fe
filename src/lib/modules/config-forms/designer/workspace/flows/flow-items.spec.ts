/*
 * Checks what changeType leaves on a written variable and what findFlowValues proposes for a type
 * and a variable name.
 */
import type { FlowWriteVariable } from '#lib/documents/config-document';
import { changeType } from './flow-items';
import { findFlowValues } from './flow-names';

const databaseElement = { evalDatabase: "'visit'", evalId: 'id' };

it.each<[FlowWriteVariable['type'], object]>([
  ['databaseElement', { value: 'a', databaseElement: { evalDatabase: '', evalId: '' } }],
  ['currentRoute', {}],
  ['evalElement', { value: 'a' }],
])('a variable that becomes "%s" keeps what the type uses', (type, kept) => {
  // Each row starts with a value and a filled databaseElement, so whatever is absent from the
  // result was removed by changeType.
  const variable: FlowWriteVariable = { key: 'v', type, value: 'a', databaseElement };
  changeType(variable);
  expect(variable).toEqual({ key: 'v', type, ...kept });
});

it.each([
  ['contextElement', 'note', 'selectedDocument'],
  ['constantValue', 'formData.formType', 'edit'],
  ['constantValue', 'note', undefined],
  ['evalElement', 'formType', undefined],
])('proposes for a value of the type "%s" in "%s": %s', (type, variable, proposal) => {
  const proposals = findFlowValues(type, variable);
  // A row without a proposal demands an empty list, not just the absence of one name.
  expect(proposal ? proposals.includes(proposal) : proposals.length === 0).toBe(true);
});
