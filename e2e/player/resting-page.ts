import { expect } from '@playwright/test';
import type { Page } from '@playwright/test';

/** More than a page needs to open. A page that checks itself for ever would answer no test. */
const MOST_WORK = 20_000;

/** Has the next page count how often the application works: it is checked after each time. */
export async function countWork(page: Page): Promise<void> {
  await page.addInitScript((mostWork) => {
    let zone: unknown;
    let workCount = 0;
    Object.defineProperty(window, 'taskZone', {
      get: () => zone,
      set(next: unknown) {
        workCount += next && !zone ? 1 : 0;
        if (workCount > mostWork) {
          throw new Error('The page never rests');
        }
        zone = next;
      },
    });
    Object.defineProperty(window, 'workCount', { get: () => workCount });
  }, MOST_WORK);
}

/** Waits until the application does nothing for a while. */
export async function expectRest(page: Page): Promise<void> {
  const countLately = async () => {
    const before = await page.evaluate<number>('workCount');
    await page.waitForTimeout(300);
    return (await page.evaluate<number>('workCount')) - before;
  };
  await expect.poll(countLately, { message: 'work at rest', timeout: 10_000 }).toBe(0);
  expect(await page.evaluate('workCount')).toBeLessThan(MOST_WORK);
}
