/*
 * Checks that a question holds values from expressions in the form that a user's answer has, both
 * for its default and for a value forced later. Each example opens a form with one question, reads
 * the default, then sends the forced value as an event and compares both with `answers`.
 */
import { TestBed } from '@angular/core/testing';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';
import { useTestPage } from '#lib/elements/framework/testing/test-page';
import { openForm } from '#lib/elements/framework/question/testing/test-form';

const page = useTestPage();
const options = [1, 12].map((value) => ({ class: 'DDStaticOption', object: { value } }));

beforeEach(() => {
  // Fake timers let the test pass the form's short delay without waiting. Months count from 0 in
  // the dates below, so `new Date(2024, 2, 5)` is 5 March.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

it.each([
  {
    kind: 'DatePickerQuestion',
    values: { saveFormat: 'dd/mm/yyyy' },
    expression: 'new Date(2024, 2, 5)',
    forced: new Date(2024, 2, 6),
    answers: ['05/03/2024', '06/03/2024'],
  },
  {
    kind: 'DatePickerQuestion',
    values: { saveFormat: 'dd/mm/yyyy' },
    expression: '"2024-03-05"',
    forced: '06/03/2024',
    answers: ['05/03/2024', '06/03/2024'],
  },
  {
    kind: 'TimePickerQuestion',
    values: {},
    expression: 'new Date(2024, 2, 5, 9, 5)',
    forced: new Date(2024, 2, 5, 16, 30),
    answers: ['09:05', '16:30'],
  },
  {
    kind: 'DropdownQuestion',
    values: { multiple: true, options },
    expression: '[1, 12]',
    forced: [12],
    answers: ['[1,12]', '[12]'],
  },
  {
    kind: 'MediaQuestion',
    values: { multiple: true },
    expression: '[{}]',
    forced: [],
    answers: [[{}], []],
  },
  {
    kind: 'Collection',
    values: { elements: [{ class: 'TextboxQuestion', object: { id: 'A', key: 'a' } }] },
    expression: '[{ a: "x" }]',
    forced: [{ a: 'y' }, { a: 'z' }],
    answers: [[{ a: 'x' }], [{ a: 'y' }, { a: 'z' }]],
  },
])('$kind holds what expressions give it as $answers', (test) => {
  const object = { id: 'Q', key: 'q', defaultValue: test.expression, ...test.values };
  const form = openForm(page, [{ class: test.kind, object }]);
  // Read before time moves on: the default has to be there from the beginning.
  const held = [form.getRawValue().q];
  // The form listens to events only a moment after it opened; sent earlier, the forced value would
  // be missed.
  vi.advanceTimersByTime(10);
  const data = { formId: 'Form-1', fieldKey: 'q', value: test.forced };
  TestBed.inject(TransferService).sendDynamicEvent({ type: 'ForceFormFieldValue', data });
  expect([...held, form.getRawValue().q]).toEqual(test.answers);
});
