/*
 * Plays the sample project in a browser, as the web and the phone build, the way its users would:
 * planning and changing visits, exchanging, searching, switching applications. Each test serves a
 * project of its own, so changes made in one do not reach another. The helpers above the tests
 * look at the page as a whole, for accessibility faults, loaded pictures and words broken over
 * lines; several of them run inside the browser and can use only what exists there.
 */
import { chromium, expect, test } from '@playwright/test';
import type { BrowserContext, Locator, Page } from '@playwright/test';
import { createRequire } from 'node:module';
import { findBrowser } from '../../scripts/browser.mjs';
import { serveProject } from './test-project.ts';

/**
 * Only the path is needed: the script is added to the page under test and not imported here.
 */
const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

/** Starts the browser with what it kept the last time. */
async function startBrowser(profile: string): Promise<BrowserContext> {
  // What the pages store stays in the profile folder, so a second start with the same folder finds
  // it again. The fixed locale goes with the English texts that the test looks for.
  return chromium.launchPersistentContext(profile, {
    executablePath: findBrowser(),
    locale: 'en-GB',
    viewport: { width: 390, height: 760 },
  });
}

async function expectAccessible(page: Page): Promise<void> {
  await page.addScriptTag({ path: axe });
  // Runs in the page, where the added script has set the global axe. Each fault is turned into one
  // string, so that a failure shows the rule and the elements concerned.
  const faults = await page.evaluate(async () => {
    const { violations } = await (
      globalThis as unknown as { axe: { run(): Promise<{ violations: AxeFault[] }> } }
    ).axe.run();
    return violations.map(({ id, nodes }) => `${id}: ${nodes.map((node) => node.html).join(' ')}`);
  });
  // A soft expectation lets the test go on and fail at its end, so one run reports the faults of
  // all the pages it reaches.
  expect.soft(faults, page.url()).toEqual([]);
}

/**
 * Evaluated in the browser. An image that has not loaded, or could not, has a natural width of 0.
 */
function isShown(image: HTMLElement | SVGElement): boolean {
  return (image as HTMLImageElement).naturalWidth > 0;
}

/** What stands in a drop-down. */
function getChoice(page: Page, name: string): Locator {
  return page.getByRole('combobox', { name }).locator('option:checked');
}

/** The words that stand on more than one line. */
function findBrokenWords(): string[] {
  // This function is sent to the browser as text, so it must not use anything from outside its own
  // body.
  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const words: string[] = [];
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    // A word is a run of letters: hyphens, apostrophes and digits end it, so a break after a
    // hyphen is no fault.
    for (const { index, 0: word } of text.data.matchAll(/\p{L}+/gu)) {
      const range = document.createRange();
      range.setStart(text, index);
      range.setEnd(text, index + word.length);
      // A range has a rectangle for each line it touches. Tops of 100 and 120 make a set of two,
      // and the word is reported; equal tops make one.
      if (new Set([...range.getClientRects()].map(({ top }) => top)).size > 1) {
        words.push(word);
      }
    }
  }
  return words;
}

interface AxeFault {
  id: string;
  nodes: { html: string }[];
}

for (const build of ['web', 'phone'] as const) {
  // Starts the browser itself, instead of taking the page fixture, because it has to close it and
  // start it again with the same profile.
  test(`a visit is planned, changed, and there after a restart, ${build}`, async ({}, testInfo) => {
    const project = await serveProject();
    const profile = testInfo.outputPath('profile');
    let browser = await startBrowser(profile);
    let [page] = browser.pages();
    await page.goto(project[build]);
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    await expectAccessible(page);

    await page.getByText('Customers').click();
    await expect(page.getByText('Boulangerie Petit')).toBeVisible();
    await expectAccessible(page);
    await page.getByText('Hôtel du Port').click();
    await page.getByText('New site').click();
    await page.getByRole('textbox', { name: 'Name' }).fill('Kitchen');
    await page.getByRole('button', { name: 'Save' }).click();
    await page.getByText('New visit').click();
    await page.getByRole('textbox', { name: 'What is to be done' }).fill('Doors');
    await page.getByRole('textbox', { name: 'Remarks' }).fill('Bring the keys');
    const site = page.getByRole('combobox', { name: 'Site' });
    await expect(getChoice(page, 'Customer')).toHaveText('Hôtel du Port');
    // The new site must be offered beside the one the customer already had, and no site of another
    // customer.
    await expect(site.getByRole('option')).toHaveText(['Select...', 'Hall', 'Kitchen', 'No site']);
    await site.selectOption('Kitchen');
    await expectAccessible(page);
    await page.getByRole('button', { name: 'Save' }).click();

    await page.getByText('Doors').click();
    await expect(page.getByRole('textbox', { name: 'Remarks' })).toHaveValue('Bring the keys');
    await expect(getChoice(page, 'Customer')).toHaveText('Hôtel du Port');
    await expect(getChoice(page, 'Site')).toHaveText('Kitchen');
    // A site belongs to one customer, so another customer must clear the choice and bring other
    // sites.
    await page.getByRole('combobox', { name: 'Customer' }).selectOption('Boulangerie Petit');
    await expect(getChoice(page, 'Site')).toHaveText('Select...');
    await expect(site.getByRole('option')).toHaveText([
      'Select...',
      'Boutique',
      'Fournil',
      'No site',
    ]);
    await page.getByRole('combobox', { name: 'Customer' }).selectOption('Hôtel du Port');
    await page.getByRole('textbox', { name: 'What is to be done' }).fill('Doors and locks');
    // Save is not pressed this time: leaving the page of an existing visit must be enough to keep
    // the change. The pattern covers both names the button may have.
    await page.getByRole('button', { name: /Back|Previous page/ }).click();
    await expect(page.getByText('Doors and locks')).toBeVisible();
    // The browser has to be closed before the next start, as Chromium does not share a profile
    // between two running instances.
    await browser.close();

    browser = await startBrowser(profile);
    [page] = browser.pages();
    await page.goto(project[build]);
    const visit = page.getByRole('listitem').filter({ hasText: 'Doors and locks' });
    await expect(visit).toContainText('Hôtel du Port');
    // A count of one shows that the edit changed the visit and did not add a second.
    await expect(visit).toHaveCount(1);

    await page.getByText('Customers').click();
    await expect(page.getByText('Boulangerie Petit')).toBeVisible();
    await page.goBack();
    await page.getByRole('button', { name: 'Menu' }).click();
    const picture = page.locator('app-picture-cmp img');
    await expect.poll(() => picture.evaluate(isShown)).toBe(true);
    await browser.close();
    await project.close();
  });

  test(`an exchange that failed is told until one succeeds, ${build}`, async ({ page }) => {
    const project = await serveProject();
    await page.goto(project[build]);
    // Starts from a finished exchange, so that the message about the failed one can only come from
    // the click below.
    await expect(page.getByText('Last exchange:')).toBeVisible();
    project.setReachable(false);
    const exchange = page.getByRole('button', { name: 'Synchronise' });
    await exchange.click();
    await expect(page.getByText('The last exchange did not finish.')).toBeVisible();
    project.setReachable(true);
    await exchange.click();
    await expect(page.getByText('Last exchange:')).toBeVisible();
    await project.close();
  });

  test(`what was called off, chosen or looked for can be taken back, ${build}`, async ({
    page,
  }) => {
    const project = await serveProject();
    await page.goto(project[build]);
    // A locator searches anew at each use, so this one still finds the visit after its page was
    // opened and left.
    const visit = page.getByRole('listitem').filter({ hasText: 'Oven, yearly check' });
    await visit.click();
    await page.getByRole('combobox', { name: 'Site' }).selectOption('No site');
    await page.getByRole('button', { name: 'Call off' }).click();
    // Calling off takes the visit out of the count, and "To do again" brings it from 3 back to 4.
    await expect(page.getByText('3 to go')).toBeVisible();
    await expect(visit).toContainText('Called off, Boulangerie Petit');
    await expect(visit).not.toContainText('Fournil');
    await visit.click();
    await page.getByRole('button', { name: 'To do again' }).click();
    await expect(page.getByText('4 to go')).toBeVisible();

    await page.getByRole('button', { name: 'Customers' }).click();
    const customers = page.getByRole('listitem');
    // Typed without accent or capital, the word must still find École des Tilleuls.
    await page.getByRole('textbox', { name: 'Search by name' }).fill('ecole');
    await expect(customers).toHaveCount(1);
    await customers.click();
    await page.getByRole('button', { name: 'New visit' }).click();
    await page.getByRole('textbox', { name: 'Remarks' }).fill('Nobody knows what for');
    await page.goBack();
    // The unsaved remark makes the player ask first; after leaving, no trace of it may remain.
    await page.getByRole('button', { name: 'Leave' }).click();
    await expect(page.getByText('Visits', { exact: true })).toBeVisible();
    await expect(page.getByText('Nobody knows')).toHaveCount(0);
    await page.goBack();
    // Going back must bring the list with its search still applied, hence one customer and not
    // all.
    await expect(customers).toHaveText([/École des Tilleuls/]);
    await project.close();
  });

  test(`one application leads to the other and back, ${build}`, async ({ page }) => {
    const project = await serveProject();
    // The web build asks for a code and the phone build offers a list of names, so each uses just
    // one of the two arguments.
    const open = async (name: string, code: string) => {
      await page.getByText('Other applications').click();
      if (build === 'web') {
        await page.getByRole('textbox', { name: 'Application' }).fill(code);
        await page.getByRole('button', { name: 'Check the code' }).click();
      } else {
        await page.getByRole('combobox').selectOption(name);
        await page.getByRole('button', { name: 'Start' }).click();
      }
    };
    await page.goto(project[build]);
    await page.getByRole('button', { name: 'Menu' }).click();
    await open('Parts orders', 'orders01');
    await expect(page.getByRole('button', { name: 'Sign in' })).toBeVisible();
    await open('Maintenance rounds', 'maintenance01');
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    await project.close();
  });

  test(`every page can be used by everybody, ${build}`, async ({ page }) => {
    const project = await serveProject();
    // A dialog that still appears has no contrast yet.
    await page.emulateMedia({ reducedMotion: 'reduce' });
    await page.goto(project[build]);
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    // What is pressed, and what can be seen then.
    const ways = [
      ['Other days', 'Day after'],
      ['Customers', 'New customer', 'Save', 'Required value'],
      ['Customers', 'École des Tilleuls', 'New visit'],
      ['Customers', 'École des Tilleuls', 'New site', 'Save'],
      ['Menu', 'How it works', 'Got it'],
      ['Menu', 'Other applications', build === 'web' ? 'Check the code' : 'Start'],
      ...(build === 'web' ? [['Records', 'Filters', 'Clear']] : []),
    ];
    for (const way of ways) {
      // All but the last text are pressed in turn. For the second way these are Customers, New
      // customer and Save; then Required value must be visible.
      for (const text of way.slice(0, -1)) {
        await page.getByText(text, { exact: true }).click();
      }
      await expect(page.getByText(way.at(-1)!, { exact: true })).toBeVisible();
      await expectAccessible(page);
      // Loads the project afresh, since every way begins at the first page.
      await page.goto(project[build]);
    }
    await project.close();
  });

  test(`no word of a visit breaks, ${build}`, async ({ browser }) => {
    const project = await serveProject();
    // A page of its own, because the language differs from that of the fixture.
    const page = await browser.newPage({
      locale: 'fr-FR',
      viewport: { width: 390, height: 760 },
    });
    await page.goto(project[build]);
    await page.getByText('Oven, yearly check').click();
    // Waits for a French text, so that the words are not measured before the translation is there.
    await expect(page.getByRole('button', { name: 'Prendre' })).toBeVisible();
    expect(await page.evaluate(findBrokenWords)).toEqual([]);

    // Letters of twice the size.
    await page.setViewportSize({ width: 195, height: 380 });
    // On this narrow page words of nine letters or more may break: Boulangerie with 11 is let
    // through, Fournil with 7 would be reported.
    const findBrokenShortWords = async () =>
      (await page.evaluate(findBrokenWords)).filter(({ length }) => length < 9);
    expect(await findBrokenShortWords()).toEqual([]);
    await page.goBack();
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    expect(await findBrokenShortWords()).toEqual([]);
    await page.close();
    await project.close();
  });

  test(`the first page does not wait for a silent back end, ${build}`, async ({ page }) => {
    const project = await serveProject();
    const silence = { path: '/back-end', times: 1, delay: 60_000 };
    // The delay must be set before the page opens, or its first request to the back end could be
    // answered at once.
    await page.request.put(`${project.peers}/journal/switches`, { data: [silence] });
    await page.goto(project[build]);
    await expect(page.getByText('Synchronise')).toBeVisible();
    await project.close();
  });
}
