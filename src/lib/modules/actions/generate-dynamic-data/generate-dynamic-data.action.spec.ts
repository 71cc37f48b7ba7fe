/*
 * Runs the action under fake timers and records what arrives on the `dynamicEvents` of
 * `TransferService`. The cases cover the content of each kind of event, the delay before it is
 * sent, the search that is dropped once the user has moved on, streams of several values, and
 * failures that become reports.
 */
import { TestBed } from '@angular/core/testing';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import { beginVisit } from '#lib/actions/framework/visit';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';

useActions();

let events: DynamicEvent[];
beforeEach(() => {
  // Must come before an action runs, since the delay is to be counted by the fake clock.
  vi.useFakeTimers();
  vi.spyOn(console, 'error').mockReturnValue();
  events = [];
  TestBed.inject(TransferService).dynamicEvents.subscribe((event) => events.push(event));
});

const force = { dataType: 'ForceFormFieldValue', formId: 'form', fieldKey: 'name' };
const reload = { dataType: 'ReloadList', listId: 'visits', listFilterField: 'town' };
const inLyon = expect.objectContaining({ key: 'town', value: 'Lyon', valueAsLike: true });

// Each row gives the settings and the `data` expected from them. The value 0 is falsy, so that
// reload carries no filter; the `run` of a forced value is the context, which `execute` leaves as
// an empty object.
it.each([
  [{}, undefined],
  [
    { ...force, evalValue: '[0]' },
    { formId: 'form', fieldKey: 'name', value: [0], run: {} },
  ],
  [
    { ...reload, evalValue: '"Lyon"' },
    { listId: 'visits', filters: [inLyon] },
  ],
  [{ ...reload, evalValue: '"Lyon"', listId: '' }, { filters: [inLyon] }],
  [{ ...reload, evalValue: '0' }, { listId: 'visits' }],
  [{ ...reload, evalValue: '"Lyon"', listFilterField: '' }, { listId: 'visits' }],
])('%j sends %j after 100 ms', (values, data) => {
  const type = 'dataType' in values ? values.dataType : 'UpdateElementsDisplay';
  const outcome = execute('GenerateDynamicData', values);
  // After 99 ms nothing may have been sent; one more millisecond reaches the delay of 100.
  vi.advanceTimersByTime(99);
  expect(events).toEqual([]);
  vi.advanceTimersByTime(1);
  // `toEqual` ignores undefined properties, so an expected `data: undefined` matches an event that
  // has no `data`.
  expect(events).toEqual([{ type, data }]);
  expect(outcome).toMatchObject({ isFinished: true, reports: [{ result: 'success' }] });
});

// With a filter field the reload is a search, which is dropped after `beginVisit`. Without one it
// is a plain reload and is sent all the same.
it.each([
  { listFilterField: 'town', count: 0 },
  { listFilterField: '', count: 1 },
])('when the user has gone on, lists load again $count times', ({ listFilterField, count }) => {
  execute('GenerateDynamicData', { ...reload, listFilterField, evalValue: '"Lyon"' });
  beginVisit();
  vi.runAllTimers();
  expect(events).toHaveLength(count);
});

// The delay shifts the values without merging them: 1, 2 and 3 give three events and three
// reports.
it('sends each value of a stream', () => {
  const outcome = execute('GenerateDynamicData', { evalValue: 'rxjs.of(1, 2, 3)' });
  vi.runAllTimers();
  expect([events.length, outcome.reports.length]).toEqual([3, 3]);
});

// The first case fails in its expression, the second in the choice of the event. Both end in the
// same `catchError`, as one report.
it.each([
  { ...force, evalValue: 'nobody' },
  { dataType: 'Guess', evalValue: '1' },
])('reports an error and sends nothing for %j', (values) => {
  const { reports } = execute('GenerateDynamicData', values);
  vi.runAllTimers();
  expect(reports).toMatchObject([{ result: 'error' }]);
  expect(events).toEqual([]);
});
