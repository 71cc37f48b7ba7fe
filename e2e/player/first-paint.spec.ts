import { type Page, expect, test } from '@playwright/test';
import { serveProject } from './test-project.ts';

declare global {
  interface Window {
    /** What has moved, or shows something else, since it was first seen. */
    changes: string[];
  }
}

/** Runs in the browser, at each frame. */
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
    requestAnimationFrame(look);
  };
  requestAnimationFrame(look);
}

/** A busy machine gets more time for each frame than a phone would take. */
async function passFrames(page: Page, count: number): Promise<void> {
  for (let frame = 0; frame < count; frame++) {
    await page.clock.runFor(16);
    await page.waitForTimeout(50);
  }
}

for (const build of ['web', 'phone'] as const) {
  test(`nothing moves on a page once it is seen, ${build}`, async ({ page }) => {
    const project = await serveProject();
    await page.setViewportSize({ width: 390, height: 760 });
    await page.clock.install();
    await page.goto(project[build]);
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    // The first synchronisation brings nothing new, but says so.
    await page.waitForTimeout(1000);
    await page.clock.pauseAt(Date.now() + 1000);
    await page.evaluate(watchElements);
    await page.getByText('Oven, yearly check').click();
    await passFrames(page, 30);
    await expect(page.getByText('Remarks')).toBeVisible();
    await page.goBack();
    await passFrames(page, 30);
    await expect(page.getByText('Boiler, change the filter')).toBeVisible();
    expect(await page.evaluate(() => window.changes)).toEqual([]);
    await project.close();
  });
}
