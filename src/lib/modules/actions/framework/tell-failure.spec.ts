/*
 * Runs one action through `ActionService` with `tellFailure` on the stream and compares two
 * endings. A run that throws is told to the user and still reaches the subscriber's `error`; an
 * error that an action reports leaves the stream intact, so nothing is told and nothing is caught.
 */
import { TestBed } from '@angular/core/testing';
import { createAction, useActions } from '#lib/actions/framework/testing/test-actions';
import { platform } from '#platform';
import { ActionService } from './action.service';
import { tellFailure } from './tell-failure';

useActions();
afterEach(() => document.body.replaceChildren());

it.each([
  { run: 'fails', action: 'Link', isTold: true },
  { run: 'reports an error', action: 'Delete', isTold: false },
])('tells the user when the run of a press $run: $isTold', ({ action, isTold }) => {
  document.body.innerHTML = '<div id="app-toast" hidden></div>';
  const showToast = vi.spyOn(platform.device, 'showToast').mockReturnValue();
  const failures: unknown[] = [];
  TestBed.inject(ActionService)
    .executeActions([createAction(action, { database: 'visit' })])
    .pipe(tellFailure())
    .subscribe({ error: (error) => failures.push(error) });

  // A toast goes either to the device or into the page. Without a device call the joined texts are
  // empty, and the page's own text is taken.
  const told = showToast.mock.calls.map(([text]) => text).join() || document.body.textContent;
  expect(told).toBe(isTold ? 'press_failed' : '');
  // `Number(true)` is 1: the told failure must also arrive once at the subscriber.
  expect(failures).toHaveLength(Number(isTold));
});
