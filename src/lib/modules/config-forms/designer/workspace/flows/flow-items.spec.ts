import type { FlowWriteVariable } from '#lib/documents/config-document';
import { changeType } from './flow-items';

const databaseElement = { evalDatabase: "'visit'", evalId: 'id' };

it.each<[FlowWriteVariable['type'], object]>([
  ['databaseElement', { value: 'a', databaseElement: { evalDatabase: '', evalId: '' } }],
  ['currentRoute', {}],
  ['evalElement', { value: 'a' }],
])('a variable that becomes "%s" keeps what the type uses', (type, kept) => {
  const variable: FlowWriteVariable = { key: 'v', type, value: 'a', databaseElement };
  changeType(variable);
  expect(variable).toEqual({ key: 'v', type, ...kept });
});
