/*
 * Exchanges visits between devices and the local servers and checks that nothing gets lost on the
 * way: simultaneous changes, files that didn't arrive, work without a network, broken answers and
 * damaged databases. A device is a browser context with storage of its own, so two of them share
 * only what passes through the servers. Unlike a shared fixture, each test holds its project in a
 * local constant and closes its contexts and then the servers at its end. The order of the
 * exchanges matters in most tests, because a device sees the work of another only after that one
 * has sent it.
 */
import { expect, test } from '@playwright/test';
import type { Browser, Page } from '@playwright/test';
import { serveProject } from './test-project.ts';

/** Opens the sample on a device of its own. */
async function openDevice(browser: Browser, url: string): Promise<Page> {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 } });
  const page = await context.newPage();
  await page.goto(url);
  // The visit comes from the sample, so seeing it means that the application has started and its
  // list is filled before a test goes on.
  await expect(page.getByText('Oven, yearly check')).toBeVisible();
  return page;
}

async function synchronise(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Synchronise' }).click();
  await expect(page.getByText('Exchange finished')).toBeVisible();
}

/**
 * The keys are the labels of the fields, all of which have to be on the open form. It returns
 * after the click, so callers look for what they saved.
 */
async function save(page: Page, answers: Record<string, string>): Promise<void> {
  for (const [question, answer] of Object.entries(answers)) {
    await page.getByRole('textbox', { name: question }).fill(answer);
  }
  await page.getByRole('button', { name: 'Save' }).click();
}

/** Takes a picture of the open form itself, or uses it as a film. */
async function takePicture(
  page: Page,
  build: 'web' | 'phone',
  start: 'Take' | 'Record' = 'Take',
): Promise<void> {
  // A screenshot is a real PNG, so the browser can decode it and a later test can measure its
  // width. For "Record" the same bytes stand in for a film.
  const buffer = await page.screenshot();
  // Counted before the button is pressed, since the form may already hold pictures. The last line
  // then waits for exactly one more.
  const count = await page.locator('.media-img').count();
  await page.getByRole('button', { name: start, exact: true }).click();
  await page
    .locator('dialog input[type=file]')
    .setInputFiles({ name: 'form.png', mimeType: 'image/png', buffer });
  // The web build asks for a confirmation after the file is chosen, and the phone build doesn't.
  if (build === 'web') {
    await page.getByRole('button', { name: 'OK' }).click();
  }
  await expect(page.locator('.media-img')).toHaveCount(count + 1);
}

for (const build of ['web', 'phone'] as const) {
  test(`what two people change in one visit at the same time stays, ${build}`, async ({
    browser,
  }) => {
    const project = await serveProject();
    const devices = [
      await openDevice(browser, project[build]),
      await openDevice(browser, project[build]),
    ];
    // Each device changes another field of the same visit, so both answers can survive. If one
    // device's whole visit replaced the other's, one of them would be missing.
    const changes = [
      ['What is to be done', 'Oven, new lamp'],
      ['Remarks', 'Ring twice.'],
    ];
    for (const [index, page] of devices.entries()) {
      const [question, answer] = changes[index];
      // Both fetch before either has sent its change, so the two edits start from the same state.
      await synchronise(page);
      await page.getByText('Oven, yearly check').click();
      await page.getByRole('textbox', { name: question }).fill(answer);
      await takePicture(page, build);
      // The visit saves by itself.
      await page.goBack();
      await expect(page.getByText("Today's round")).toBeVisible();
    }
    // Both send at the same moment, so it is open which one the servers take first.
    await Promise.all(devices.map(synchronise));
    // Two rounds are needed. If the first device exchanges before the second has sent its merged
    // visit, only the next round brings that to the first.
    for (const page of devices) {
      await page.reload();
      await synchronise(page);
    }
    for (const page of devices) {
      await page.reload();
      await synchronise(page);
      await page.getByText('Oven, new lamp').click();
      await expect(page.getByRole('textbox', { name: 'Remarks' })).toHaveValue('Ring twice.');
      // One picture from each device.
      await expect(page.locator('.media-img')).toHaveCount(2);
      await page.context().close();
    }
    await project.close();
  });

  test(`pictures and films of others stay that could not be fetched, ${build}`, async ({
    browser,
  }) => {
    const project = await serveProject();
    const [one, other] = [
      await openDevice(browser, project[build]),
      await openDevice(browser, project[build]),
    ];
    // Only this device is cut off from the files. It still learns from the visit that they exist.
    await other.context().route('**/media-files/**', (route) => route.abort());
    for (const page of [one, other]) {
      await synchronise(page);
      await page.getByText('Oven, yearly check').click();
      // The first device starts with none. The second then finds the picture and the film of the
      // first, which makes two entries although neither file could be fetched.
      await expect(page.locator('.media-img')).toHaveCount(page === one ? 0 : 2);
      // Each takes a picture of his own.
      const remark = page === one ? 'Ring twice.' : 'Take a lamp along.';
      await page.getByRole('textbox', { name: 'Remarks' }).fill(remark);
      // Saving the visit with these added must not drop the two entries whose files are missing
      // here.
      await takePicture(page, build);
      await takePicture(page, build, 'Record');
      await page.goBack();
      await expect(page.getByText("Today's round")).toBeVisible();
      await page.reload();
      await synchronise(page);
    }
    await other.context().unroute('**/media-files/**');
    for (const page of [one, other]) {
      await page.reload();
      await synchronise(page);
      await page.getByText('Oven, yearly check').click();
      // Two pictures and two films, one of each from either device. After the block is lifted, the
      // other's picture arrives, so just one entry stays without its file: the other's film.
      await expect(page.locator('.media-img')).toHaveCount(4);
      // Nobody fetches films.
      await expect(page.getByText('not on this device')).toHaveCount(1);
      await page.context().close();
    }
    await project.close();
  });

  test(`what is planned without a network reaches another device, ${build}`, async ({
    browser,
  }) => {
    const project = await serveProject();
    const [one, other] = [
      await openDevice(browser, project[build]),
      await openDevice(browser, project[build]),
    ];
    await one.context().setOffline(true);
    await one.getByRole('button', { name: 'Synchronise' }).click();
    // The attempt has to fail visibly, and the work that follows must be possible all the same.
    await expect(one.getByText('did not finish')).toBeVisible();
    await one.getByRole('button', { name: 'Customers' }).click();
    await one.getByRole('button', { name: 'New customer' }).click();
    await save(one, { Name: 'Garage du Pont', City: 'Lille' });
    // The visit is created from a customer that the servers don't know yet, so the link between
    // the two has to survive the exchange as well.
    await one.getByText('Garage du Pont').click();
    await one.getByText('New visit').click();
    await takePicture(one, build);
    await save(one, { 'What is to be done': 'Air filter' });
    await expect(one.getByText('Air filter')).toBeVisible();
    await one.context().setOffline(false);
    await one.goto(project[build]);
    await synchronise(one);

    await synchronise(other);
    const visit = other.getByRole('listitem').filter({ hasText: 'Air filter' });
    await expect(visit).toContainText('Garage du Pont');
    // Exactly one: a visit sent twice would appear as two.
    await expect(visit).toHaveCount(1);
    await visit.click();
    const picture = other.locator('.media-img');
    // An image element exists before its file does and has a width of 0 until it is decoded, so
    // the width is asked for repeatedly. Counting elements would not show that the picture crossed
    // over.
    await expect
      .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
      .toBeGreaterThan(0);
    await Promise.all([one, other].map((page) => page.context().close()));
    await project.close();
  });

  test(`a synchronisation names what was not exchanged, ${build}`, async ({ browser }) => {
    const project = await serveProject();
    const page = await openDevice(browser, project[build]);
    await synchronise(page);
    // The shorter text also matches the longer message expected below, so its absence means that
    // no table was reported.
    await expect(page.getByText('Not exchanged')).toHaveCount(0);
    // The answer for one of the tables breaks off.
    await page.context().route('**/visit/documents', (route) => route.abort());
    await page.reload();
    // The exchange still ends with its usual message when one table fails, so the names of what is
    // missing are the only sign. They must be visible without scrolling.
    await synchronise(page);
    await expect(page.getByText('Not exchanged yet: Visits.')).toBeInViewport();
    await page.context().close();
    await project.close();
  });
}

/** Runs in the browser: writes over what each database begins with, and leaves out its journal. */
async function damageDatabases(): Promise<void> {
  const files = await navigator.storage.getDirectory();
  const folders: FileSystemDirectoryHandle[] = [await files.getDirectoryHandle('databases')];
  // The list grows while it is walked, and `for…of` also reaches what is added, so nested folders
  // are visited without recursion.
  for (const folder of folders) {
    for await (const entry of folder.values()) {
      if (entry instanceof FileSystemDirectoryHandle) {
        folders.push(entry);
      } else {
        // Keeps the present bytes as a start. Without this the file would begin empty, and its
        // first 4096 bytes would be zeros.
        const file = await (entry as FileSystemFileHandle).createWritable({
          keepExistingData: true,
        });
        // SQLite's own content stands behind what names the file.
        await file.truncate(4096);
        await file.write({ type: 'write', position: 4096, data: 'damaged'.repeat(100) });
        await file.close();
      }
    }
  }
}

test('a damaged database is put aside, and everything is fetched anew', async ({ browser }) => {
  const project = await serveProject();
  const page = await openDevice(browser, project.web);
  // A plain file of the same origin: the page reaches the same storage while the player isn't
  // running and using the databases.
  await page.goto(`${project.web}environment.json`);
  // The player that was left may hold them for a moment longer.
  await expect(() => page.evaluate(damageDatabases)).toPass();
  await page.goto(project.web);
  // `synchronise` doesn't fit here, because "Fetch anew" has to be pressed before the exchange can
  // finish.
  await page.getByRole('button', { name: 'Synchronise' }).click();
  await page.getByRole('button', { name: 'Fetch anew' }).click();
  await expect(page.getByText('Exchange finished')).toBeVisible();
  await expect(page.getByText('Oven, yearly check')).toBeVisible();
  const databases = await page.evaluate(async () => {
    const files = await navigator.storage.getDirectory();
    const names: string[] = [];
    for await (const name of (await files.getDirectoryHandle('databases')).keys()) {
      names.push(name);
    }
    return names;
  });
  // The one that was put aside and the one made anew. A single entry would mean that the damaged
  // one was not kept.
  expect(databases).toHaveLength(2);
  await page.context().close();
  await project.close();
});

test('a synchronisation says how far it is, and goes on when its page is left', async ({
  browser,
}) => {
  const project = await serveProject();
  const page = await openDevice(browser, project.web);
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Français').click();
  let answer = (): void => undefined;
  // The function given to a promise runs at once, so `answer` is the real one before anything can
  // call it.
  const isAnswered = new Promise<void>((resolve) => (answer = resolve));
  // Holds back the visits until the test releases them, so the exchange stands still long enough
  // to read its progress.
  await page.route('**/visit/documents', async (route) => {
    await isAnswered;
    await route.continue();
  });
  await page.getByRole('button', { name: 'Synchroniser' }).click();
  await expect(page.getByText('Synchronisation en cours')).toBeVisible();
  await expect(page.getByRole('progressbar')).toHaveJSProperty('value', 1);
  // Leaves the page while the exchange is held. Its end must then be announced on the page of the
  // customers.
  await page.getByRole('button', { name: 'Clients' }).click();
  await expect(page.getByText('Boulangerie Petit')).toBeVisible();
  answer();
  await expect(page.getByText('Échange terminé')).toBeVisible();
  await page.context().close();
  await project.close();
});
