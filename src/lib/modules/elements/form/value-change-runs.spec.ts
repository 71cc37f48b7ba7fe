/*
 * Checks when `ValueChangeRuns` runs the whole list and when it only saves, by logging each start
 * with its second on a fake clock. Each test sets what the list waits for, emits changes at chosen
 * seconds against a rest of two seconds, and compares the log.
 */
import { EMPTY, NEVER, Subject, defer } from 'rxjs';
import type { Observable } from 'rxjs';
import { ValueChangeRuns } from './value-change-runs';

let acts: string[];
let runs: ValueChangeRuns;
let changes: Subject<void>;

/** What a run of the list waits for. */
let listEnd: Observable<unknown>;

beforeEach(() => {
  vi.useFakeTimers({ now: 0 });
  acts = [];
  changes = new Subject();
  // Logs on subscription, not on the call, and reads `listEnd` only then, so a test may change it
  // between runs.
  const act = (name: string, end: () => Observable<unknown>) => () =>
    defer(() => {
      acts.push(`${name} at ${Date.now() / 1000}`);
      return end();
    });
  runs = new ValueChangeRuns(
    act('list', () => listEnd),
    act('save', () => EMPTY),
  );
  runs.follow(changes, 2000);
});
afterEach(() => vi.useRealTimers());

/** Changes a value at these seconds. */
function change(...seconds: number[]): void {
  for (const second of seconds) {
    vi.advanceTimersByTime(second * 1000 - Date.now());
    changes.next();
  }
}

// Without a pause each change restarts the rest, so saves come at 10 and 20, and the change at 19
// brings the list at 21.
it.each([
  { typing: 'with a pause', seconds: [0, 1, 2, 9], expected: ['list at 4', 'list at 11'] },
  {
    typing: 'without a pause',
    seconds: Array.from({ length: 20 }, (_, index) => index),
    expected: ['save at 10', 'save at 20', 'list at 21'],
  },
])('saves at the latest after ten seconds of typing $typing', ({ seconds, expected }) => {
  listEnd = EMPTY;
  change(...seconds);
  vi.runAllTimers();
  expect(acts).toEqual(expected);
});

it('saves while the list still runs, and runs it once more when it has ended', () => {
  const exchange = new Subject();
  listEnd = exchange;
  change(0, 5, 9);
  vi.advanceTimersByTime(5000);
  // The rests after 5 and 9 end while the first list is open, so both only save and leave the list
  // due.
  expect(acts).toEqual(['list at 2', 'save at 7', 'save at 11']);
  listEnd = EMPTY;
  exchange.complete();
  vi.runAllTimers();
  expect(acts.slice(3)).toEqual(['list at 14']);
});

it('waits with the list for an exchange that a press has begun', () => {
  listEnd = EMPTY;
  const exchange = new Subject<never>();
  runs.waitFor(exchange);
  change(0);
  vi.advanceTimersByTime(5000);
  expect(acts).toEqual(['save at 2']);
  exchange.complete();
  expect(acts.slice(1)).toEqual(['list at 5']);
});

it('saves what is left at the end, also behind a list that never ends', () => {
  listEnd = NEVER;
  change(0, 3);
  runs.runNow();
  // The open list keeps the count of runs above zero, so `runNow` can only save.
  expect(acts).toEqual(['list at 2', 'save at 3']);
});
