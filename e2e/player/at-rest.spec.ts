/*
 * Measures how quickly a page with many kinds of elements follows a change, and checks that it
 * rests before and after. For each region and each asking container, the test fills fields and
 * waits for the expected texts in their containers. It keeps the best time per field and judges
 * the times only at the end.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { ASKING_CONTAINERS, CONTAINERS, FOLLOWERS, REGIONS, serveEveryKind } from './every-kind.ts';
import { countWork, expectRest } from './resting-page.ts';

/** A container, and a text in it. */
type Sight = readonly [string, string];

/** Fills a field, and tells how soon the page shows something, or what is missing after a while. */
function fill(page: Page, field: string, value: string, sights: Sight[]) {
  // Runs wholly inside the page, so the time leaves out the way between test and browser.
  return page.evaluate(
    async ([selector, answer, expected]) => {
      const start = performance.now();
      const input = document.querySelector<HTMLInputElement | HTMLSelectElement>(selector)!;
      input.value = answer;
      input.dispatchEvent(new Event('input'));
      input.dispatchEvent(new Event('change'));
      let missing: Sight[];
      // Looks once per frame, at least once, and gives up after two seconds. A container that does
      // not exist counts as missing its text.
      do {
        await new Promise(requestAnimationFrame);
        missing = expected.filter(
          ([container, text]) => !document.getElementById(container)?.textContent.includes(text),
        );
      } while (missing.length > 0 && performance.now() < start + 2000);
      return { missing, time: performance.now() - start };
    },
    [field, value, sights] as const,
  );
}

test.use({ viewport: { width: 1280, height: 900 } });

for (const build of ['web', 'phone'] as const) {
  test(`a page rests, and at once follows whatever it shows, ${build}`, async ({ page }) => {
    const project = await serveEveryKind(build);
    await countWork(page);
    await page.goto(project[build]);
    await expect(page.getByText('SubmitButton of').first()).toBeVisible();
    await expectRest(page);
    /** Something else may keep the machine busy at times. */
    const bestTimes: Record<string, number> = {};
    // The second round chooses the regions again and gives each field more chances at a good time.
    for (const region of [...REGIONS, ...REGIONS]) {
      for (const asking of ASKING_CONTAINERS) {
        const place: Sight = [asking, `Place in ${region}`];
        const followers = CONTAINERS.flatMap((container) =>
          FOLLOWERS.map((text): Sight => [container, `${text} ${region}`]),
        );
        const steps: [string, string, Sight[]][] = [
          [`[id="${asking}"] select`, region, [...followers, place]],
          [`[id="${asking}-place"]`, 'nowhere', [[asking, 'Nothing to show']]],
          [`[id="${asking}-place"]`, 'Place', [place]],
        ];
        for (const [field, value, sights] of steps) {
          const { missing, time } = await fill(page, field, value, sights);
          expect(missing, `${value} in ${field}`).toEqual([]);
          // The last two steps share a field, so they also share one best time.
          bestTimes[field] = Math.min(time, bestTimes[field] ?? time);
        }
      }
    }
    // Compares the entries with an empty list, so a failure names each slow field with its
    // milliseconds.
    expect(Object.entries(bestTimes).filter(([, time]) => time > 100)).toEqual([]);
    await expectRest(page);
    await project.close();
  });
}
