import { expect, test } from '@playwright/test';
import { serveProject } from './test-project.ts';

/** Runs in the browser: answers how wide a picture is, or 0 when it doesn't come. */
function measurePicture(address: string): Promise<number> {
  return new Promise((resolve) => {
    const picture = new Image();
    picture.onload = () => resolve(picture.naturalWidth);
    picture.onerror = () => resolve(0);
    picture.src = address;
  });
}

test('pictures of a project are seen by its own pages only', async ({ page }) => {
  const project = await serveProject();
  const picture = `${project.peers}/asset/maintenance01/get-one/round.png`;
  await page.goto(project.web);
  expect(await page.evaluate(measurePicture, picture)).toBeGreaterThan(0);
  // For the browser, this is a page of somebody else.
  await page.goto(project.web.replace('localhost', '127.0.0.1'));
  expect(await page.evaluate(measurePicture, picture)).toBe(0);
  await project.close();
});
