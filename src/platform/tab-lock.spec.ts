/*
 * Runs the lock against a stub that grants it only when the test says so. The notice may appear
 * only if the same name is pending, and must be gone once the lock is held.
 */
import { lockForTab } from './tab-lock';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

it.each([
  { reason: 'another tab holds the lock', pending: [{ name: 'visits' }], notices: 1 },
  { reason: 'the device is busy', pending: [{ name: 'another' }], notices: 0 },
])('tells $notices times of another tab when $reason', async ({ pending, notices }) => {
  vi.useFakeTimers();
  let grant = () => {};
  const request = (_name: string, _options: LockOptions, hold: (lock: object) => Promise<void>) =>
    new Promise<void>((resolve) => (grant = () => resolve(hold({}))));
  vi.stubGlobal('navigator', {
    language: 'en',
    locks: { request, query: async () => ({ pending }) },
  });
  const countNotices = () => document.body.textContent.split('open in another tab').length - 1;

  const lock = lockForTab('visits');
  // Reaches the 500 milliseconds of patience, and lets the promise of the query settle before
  // notices are counted.
  await vi.advanceTimersByTimeAsync(500);
  expect(countNotices()).toBe(notices);
  grant();
  await lock;
  expect(countNotices()).toBe(0);
});
