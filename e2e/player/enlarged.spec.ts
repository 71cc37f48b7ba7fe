/*
 * Checks that the pages stay usable with little room, large letters or forced colours. Three
 * helpers do the measuring: one presses at points near the edges of an element, one collects texts
 * that leave the window sideways, and one compares pictures taken without and with the focus. The
 * tests set the window, the colours or the font size, walk to the screen in question and hand its
 * elements to a helper. Most of them run for both builds of the player; the tab of the designer
 * and the camera are looked at in the web build alone.
 */
import { expect, test } from '@playwright/test';
import type { Locator } from '@playwright/test';
import { findBrowser } from '../../scripts/browser.mjs';
import { serveDesigner } from '../designer/designer-page.ts';
import { serveProject } from './test-project.ts';

// The two flags give Chromium an invented camera and answer its question for permission, so the
// camera can open on a machine without one.
test.use({
  launchOptions: {
    executablePath: findBrowser(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/** Whether a press on the upper and on the lower edge of an element reaches it. */
async function isFree(element: Locator): Promise<boolean> {
  // The points lie 4 pixels inside the upper and lower edge, halfway across. For a box from 100 to
  // 140 they are at 104 and 136. A child of the element counts as the element; a bar that covers
  // it, or a point outside of the window, where nothing is found, does not.
  return element.evaluate((box) => {
    const { left, width, top, bottom } = box.getBoundingClientRect();
    return [top + 4, bottom - 4].every((y) =>
      box.contains(document.elementFromPoint(left + width / 2, y)),
    );
  });
}

/** The texts that reach out of the window. */
function findCutTexts(): string[] {
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const cut: string[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // A range measures the letters themselves. The element around them may be wider, or narrower
    // than a text that flows over.
    const range = document.createRange();
    range.selectNodeContents(text);
    const { left, right, width } = range.getBoundingClientRect();
    const isForEyes = !text.parentElement?.closest('.visually-hidden, .app-more');
    // Texts that are not rendered have no width and are passed over. Only left and right count,
    // since a page may well scroll down.
    if (isForEyes && width > 0 && (left < 0 || right > innerWidth)) {
      cut.push(text.data);
    }
  }
  return cut;
}

/** Whether somebody sees that the focus is here, by what changes up to so far outside of the frame. */
async function expectFocusSeen(element: Locator, frame: Locator, outside: number): Promise<void> {
  const page = element.page();
  const box = (await frame.boundingBox())!;
  // A negative distance shrinks the picture: with -2, a row 300 pixels wide is taken 296 wide,
  // without its border. With 3, a ring around the frame is in it.
  const clip = {
    x: box.x - outside,
    y: box.y - outside,
    width: box.width + 2 * outside,
    height: box.height + 2 * outside,
  };
  // A browser shows the focus to those who use the keys.
  await page.keyboard.press('Tab');
  // The Tab may have put the focus on this very element, and then both pictures would show it.
  await element.evaluate((field) => field.blur());
  const before = await page.screenshot({ clip });
  await element.focus();
  // Any differing byte counts as seen, so nothing else within the clip may change between the two
  // pictures.
  expect((await page.screenshot({ clip })).equals(before)).toBe(false);
}

for (const build of ['web', 'phone'] as const) {
  test(`the focus is seen on a row of its colour, and in forced colours, ${build}`, async ({
    page,
  }) => {
    const project = await serveProject();
    await page.goto(project[build]);
    const visit = page.getByRole('listitem').filter({ hasText: 'Oven, yearly check' });
    // The line around a row has another colour than its ground.
    await expectFocusSeen(visit.locator('.app-tap'), visit.locator('.list-row'), -2);
    await page.emulateMedia({ forcedColors: 'active' });
    await visit.click();
    const customer = page.getByRole('combobox', { name: 'Customer' });
    await expectFocusSeen(customer, page.locator('.ask').filter({ has: customer }), 3);
    await project.close();
  });

  test(`an enlarged page shows the field that was refused, ${build}`, async ({ page }) => {
    await page.setViewportSize({ width: 320, height: 180 });
    const project = await serveProject();
    await page.goto(project[build]);
    await page.getByText('Oven, yearly check').click();
    const field = page.getByRole('textbox', { name: 'What is to be done' });
    // An empty answer makes the form refuse to finish, which has to bring the focus back to this
    // field.
    await field.fill('');
    await page.getByRole('button', { name: 'Finish' }).click();
    await expect(field).toBeFocused();
    // The focus alone does not tell whether something lies over the field in a window only 180
    // pixels high.
    expect(await isFree(field)).toBe(true);
    await project.close();
  });

  test(`a long visit with an open part can be called off on a small phone, ${build}`, async ({
    page,
  }) => {
    await page.setViewportSize({ width: 360, height: 640 });
    const project = await serveProject();
    await page.goto(project[build]);
    await page.getByText('Oven, yearly check').click();
    // Six times 61 characters make 366, enough to fill many lines on a narrow screen.
    const work = 'Change the compressor of the cold room, its doors and seals. '.repeat(6);
    await page.getByRole('textbox', { name: 'What is to be done' }).fill(work);
    await page.getByRole('button', { name: /Back|Previous page/ }).click();
    await page.getByText('Change the compressor').click();
    const finish = page.getByRole('button', { name: 'Finish' });
    // With a ratio of 1 the button must be in view as a whole, not just by an edge.
    await expect(finish).toBeInViewport({ ratio: 1 });
    await page.getByRole('button', { name: 'Add a part' }).click();
    await page.getByRole('button', { name: 'Call off' }).click();
    await expect(page.getByText('3 to go')).toBeVisible();
    await project.close();
  });

  test(`letters have the size that the browser is set to, and none is cut off, ${build}`, async ({
    page,
  }) => {
    await page.setViewportSize({ width: 360, height: 640 });
    const session = await page.context().newCDPSession(page);
    // This goes through the protocol of Chromium, as a page cannot change the setting itself. The
    // usual size is 16 pixels, so 24 enlarges by 1.5, and letters of 15 pixels become the 22.5
    // expected below.
    await session.send('Page.setFontSizes', { fontSizes: { standard: 24 } });
    const project = await serveProject();
    await page.goto(project[build]);
    const visit = page.getByText('Oven, yearly check');
    const customer = page.getByText('Boulangerie Petit, Fournil');
    await expect(customer).toHaveCSS('font-size', '22.5px');
    // Comparing with an empty list makes a failure print the texts that are cut.
    expect(await page.evaluate(findCutTexts)).toEqual([]);
    await visit.click();
    await expect(page.getByRole('textbox', { name: 'Remarks' })).toHaveCSS('font-size', '24px');
    expect(await page.evaluate(findCutTexts)).toEqual([]);
    await project.close();
  });
}

test('the focus on a tab of the designer is seen in forced colours', async ({ page }) => {
  await page.emulateMedia({ forcedColors: 'active' });
  const project = await serveDesigner();
  await page.goto(project.web);
  const tab = page.getByRole('tab', { name: 'Connexion' });
  await expectFocusSeen(tab, tab, 3);
  await project.close();
});

test('an enlarged page shows the whole shutter of the camera', async ({ page }) => {
  await page.setViewportSize({ width: 640, height: 380 });
  const project = await serveProject();
  await page.goto(project.web);
  await page.getByText('Oven, yearly check').click();
  await page.getByRole('button', { name: /^Take/ }).click();
  const shutter = page.getByRole('button', { name: 'Take the picture' });
  await expect(shutter).toBeVisible();
  // Being visible does not require being within the window, so the edges are tried as well.
  expect(await isFree(shutter)).toBe(true);
  await project.close();
});
