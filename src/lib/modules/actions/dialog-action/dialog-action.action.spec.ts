/*
 * Runs DialogAction with several settings and compares the dynamic events that reach the transfer
 * service, along with the report.
 */
import { TestBed } from '@angular/core/testing';
import { execute, useActions } from '#lib/actions/framework/testing/test-actions';
import type { DynamicEvent } from '#lib/dynamic/expressions/transfer/dynamic-event';
import { TransferService } from '#lib/dynamic/expressions/transfer/transfer.service';

useActions();

// The last two rows send nothing, yet the test still expects success: a message type and a missing
// action are accepted silently.
it.each([
  { type: 'synchro', action: 'show', events: [{ type: 'SyncUpdate', data: { show: true } }] },
  { type: 'synchro', action: 'hide', events: [{ type: 'SyncUpdate', data: { show: false } }] },
  { type: 'message', action: 'show', events: [] },
  { type: 'synchro', action: null, events: [] },
])('$type $action', ({ type, action, events }) => {
  const sent: DynamicEvent[] = [];
  // Subscribing comes before the run so that an event sent during execute is collected.
  TestBed.inject(TransferService).dynamicEvents.subscribe((event) => sent.push(event));
  expect(execute('DialogAction', { type, action }).reports).toMatchObject([{ result: 'success' }]);
  expect(sent).toEqual(events);
});
