/*
 * Checks with fake timers that `currentValue` gives 2, the last of two values that come at once,
 * and that it leaves a timer behind only when the stream goes on.
 */
import { concat, NEVER, of } from 'rxjs';
import { currentValue } from './current-value';

it.each([
  { what: 'a value that is there', values: of(1, 2), waiting: 0 },
  { what: 'one that goes on', values: concat(of(1, 2), NEVER), waiting: 1 },
])('waits for nothing behind $what', ({ values, waiting }) => {
  vi.useFakeTimers();
  const emit = vi.fn();
  values.pipe(currentValue()).subscribe(emit);
  // The page is checked after each timer.
  expect(vi.getTimerCount()).toBe(waiting);
  vi.runAllTimers();
  expect(emit.mock.calls).toEqual([[2]]);
  vi.useRealTimers();
});
