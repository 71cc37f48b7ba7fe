/*
 * Watches what a start of the player costs: the bytes up to the first element, the programs
 * fetched again at a second visit, and the databases held open. The first two read the browser's
 * own resource timings. The last tests plant the name of another database as the last one used,
 * reload, and expect that only the project's own remains locked.
 */
import { expect, test } from '@playwright/test';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { installStopwatch } from '../../scripts/bench/stopwatch.ts';
import { page as pageOf, piece, serveProject } from './test-project.ts';

test('the first page arrives with at most 150 kB', async ({ page }) => {
  // A project that opens its database at launch waits for SQLite too.
  const withoutDatabase = { actionList: piece('ActionList', { actions: [] }) };
  const home = pageOf('home', [piece('Label', { text: 'Home' })]);
  const project = await serveProject([home], withoutDatabase);
  // Its pictures are no part of the player.
  await writeFile(join(project.folder, 'assets.json'), '[]');
  // Init scripts run before those of the page, so the stopwatch has to be registered before the
  // visit.
  await page.addInitScript(installStopwatch);
  await page.goto(project.web, { waitUntil: 'commit' });

  const transferred = await page.evaluate(async () => {
    const arrival = await window.stopwatch.arrive('app-element');
    // What comes behind the first page does not count, nor does the configuration, from another server.
    const sizes = performance
      .getEntries()
      .filter((entry) => entry instanceof PerformanceResourceTiming)
      .map(({ transferSize, responseEnd }) => (responseEnd < arrival ? transferSize : 0));
    // A navigation entry is a kind of resource timing as well, so the HTML of the page is part of
    // the sum.
    return sizes.reduce((sum, size) => sum + size, 0);
  });
  // The lower limit notices a measurement that went wrong, such as one served from a cache, where
  // the sizes are 0.
  expect(transferred).toBeGreaterThan(100_000);
  expect(transferred).toBeLessThan(150_000);
  await project.close();
});

test('the next visit finds every program where the first one left it', async ({ page }) => {
  const project = await serveProject([pageOf('home', [piece('Label', { text: 'Home' })])]);
  const visit = async () => {
    await page.goto(project.web);
    await expect(page.getByText('Home')).toBeVisible();
    // A transfer size of 0 means that the browser took the file from its cache. The pattern wants
    // a query behind wasm, so "sqlite3.wasm?abc" matches and a bare "sqlite3.wasm" does not.
    return page.evaluate(() =>
      performance
        .getEntries()
        .filter((entry) => entry instanceof PerformanceResourceTiming)
        .filter(({ name }) => /\.(?:js|css|wasm\?\w+)$/.test(name))
        .map(({ name, transferSize }) => ({ name, isFetched: transferSize > 0 })),
    );
  };
  const isEngine = expect.objectContaining({ name: expect.stringMatching(/sqlite3\.wasm/) });
  // The first visit fills the cache. Finding the engine in both lists proves that the empty list
  // below is not empty for want of entries.
  expect(await visit()).toContainEqual(isEngine);
  const programs = await visit();
  expect(programs).toContainEqual(isEngine);
  expect(programs.filter(({ isFetched }) => isFetched)).toEqual([]);
  await project.close();
});

for (const state of ['whole', 'damaged']) {
  test(`a database that only the last start needed is given back, ${state}`, async ({ page }) => {
    const project = await serveProject([pageOf('home', [piece('Label', { text: 'Home' })])]);
    // The names of the locks held at this moment stand for the databases in use.
    const findLocked = () =>
      page.evaluate(async () => (await navigator.locks.query()).held?.map(({ name }) => name));
    await page.goto(project.web);
    await expect(page.getByText('Home')).toBeVisible();
    const ownDatabase = await findLocked();
    expect(ownDatabase).toHaveLength(1);

    await page.evaluate(async (isDamaged) => {
      const files = await navigator.storage.getDirectory();
      // Nothing is created here, so this fails unless the first visit has already made the folder.
      const databases = await files.getDirectoryHandle('databases');
      const other = await databases.getDirectoryHandle('other', { create: true });
      if (isDamaged) {
        // A file stands where the engine keeps its folder.
        await other.getFileHandle('.opaque', { create: true });
      }
      localStorage.setItem('last_database', 'other');
    }, state === 'damaged');
    await page.reload();
    await expect(page.getByText('Home')).toBeVisible();
    // The other database may be locked for a while after the start, hence the polling until only
    // the own one is left.
    await expect.poll(findLocked).toEqual(ownDatabase);
    await project.close();
  });
}
