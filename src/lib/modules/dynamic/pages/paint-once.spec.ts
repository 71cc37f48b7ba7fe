/*
 * Drives paintOnce() with fake timers and measures how long a page stays hidden: until the awaited
 * answers have come, or until the time limit when one stays out.
 */
import { NEVER, concat, timer } from 'rxjs';
import type { Observable } from 'rxjs';
import { awaitAnswer } from '#lib/shared/utils/awaited-answers';
import { isPageUnseen, paintOnce } from './paint-once';

const FRAME = 16;

beforeEach(() => vi.useFakeTimers());
afterEach(() => vi.useRealTimers());

it.each<{ awaits: string; answers: Observable<unknown>[]; isPaintedAfter: number }>([
  { awaits: 'nothing', answers: [], isPaintedAfter: 0 },
  { awaits: 'two answers', answers: [timer(50), timer(100)], isPaintedAfter: 100 },
  { awaits: 'one that goes on', answers: [concat(timer(50), NEVER)], isPaintedAfter: 50 },
  { awaits: 'one that is late', answers: [timer(50), NEVER], isPaintedAfter: 200 },
])('a page that awaits $awaits is painted after $isPaintedAfter ms', (page) => {
  const element = document.createElement('div');
  const subscriptions = page.answers.map((answer) => awaitAnswer(answer).subscribe());
  const begin = Date.now();
  paintOnce(element);
  // The class is first set in this frame. Without it, the loop would find no class and end at
  // once.
  vi.advanceTimersToNextFrame();
  while (element.className) {
    expect(isPageUnseen()).toBe(true);
    vi.advanceTimersByTime(1);
  }
  expect(isPageUnseen()).toBe(false);
  const time = Date.now() - begin;
  expect(time).toBeGreaterThanOrEqual(page.isPaintedAfter);
  // The time counts from the first frame, and ends with one.
  expect(time).toBeLessThanOrEqual(page.isPaintedAfter + 2 * FRAME);
  // The answers built on NEVER do not end by themselves and would stay subscribed into the next
  // case.
  subscriptions.forEach((subscription) => subscription.unsubscribe());
});
