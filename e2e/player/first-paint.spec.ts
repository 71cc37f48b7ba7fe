import { expect, test } from '@playwright/test';
import { serveProject } from './test-project.ts';

declare global {
  interface Window {
    /** What has moved, or shows something else, since it was first seen. */
    changes: string[];
  }
}

/** Runs in the browser, and looks at each frame that is about to be painted. */
function watchElements(): void {
  window.changes = [];
  const sights = new Map<HTMLElement, string>();
  const look = () => {
    for (const element of document.querySelectorAll<HTMLElement>('main app-element')) {
      const { innerText } = element;
      if (innerText.trim() && element.checkVisibility({ opacityProperty: true })) {
        const { left, top, width } = element.getBoundingClientRect();
        const sight = `${element.id}, ${width} wide at ${left}, ${top}: ${innerText}`;
        const firstSight = sights.get(element) ?? sight;
        sights.set(element, firstSight);
        if (sight !== firstSight) {
          window.changes.push(`${firstSight}\nbecame ${sight}`);
        }
      }
    }
  };
  // Such an observer is told last. This one always has something to hear.
  const probe = document.body.appendChild(document.createElement('div'));
  probe.style.position = 'fixed';
  new ResizeObserver(look).observe(probe);
  const awaitFrame = (time: number) => {
    probe.style.width = `${1 + (time % 100)}px`;
    requestAnimationFrame(awaitFrame);
  };
  requestAnimationFrame(awaitFrame);
}

/** Lets the page believe that a busy machine is as fast as others. */
function slowClock(): void {
  const now = performance.now.bind(performance);
  performance.now = () => now() / 10;
}

for (const build of ['web', 'phone'] as const) {
  test(`nothing moves on a page once it is seen, ${build}`, async ({ page }) => {
    const project = await serveProject();
    await page.setViewportSize({ width: 390, height: 760 });
    await page.addInitScript(slowClock);
    await page.goto(project[build]);
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    // The first synchronisation brings nothing new, but says so.
    await page.waitForTimeout(1000);
    await page.evaluate(watchElements);
    await page.getByText('Oven, yearly check').click();
    await expect(page.getByText('Remarks')).toBeVisible();
    await page.waitForTimeout(500);
    await page.goBack();
    await expect(page.getByText('Boiler, change the filter')).toBeVisible();
    await page.waitForTimeout(500);
    expect(await page.evaluate(() => window.changes)).toEqual([]);
    await project.close();
  });
}
