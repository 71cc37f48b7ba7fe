/*
 * Checks how the player is kept in the browser's cache storage between visits, and when it gives
 * way to what the server has now. Each test visits a copy of the built player once and waits until
 * its page is cached. Then it visits again, either at once or after changing files in that copy,
 * and looks at what appears.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { cp, mkdtemp, readFile, readdir, rename, rm, writeFile } from 'node:fs/promises';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createSite } from '../../peers/site.ts';
import { page as pageOf, piece, serveProject } from './test-project.ts';

/** A server whose player can be replaced, visited once. */
async function visitSite(page: Page) {
  const project = await serveProject([pageOf('home', [piece('Label', { text: 'Home' })])]);
  // The tests rename and overwrite files, so they work on a copy of their own and leave the build
  // as it is.
  const folder = await mkdtemp(join(tmpdir(), 'site-'));
  await cp(join(import.meta.dirname, '../../dist/web'), folder, { recursive: true });
  const site = await createSite(folder, Number(new URL(project.peers).port));
  // Port 0 lets the system choose a free one, which is read from the server afterwards.
  await site.listen({ port: 0 });
  const { port } = site.server.address() as AddressInfo;
  project.ports.push(port);
  const address = `http://localhost:${port}/`;
  await page.goto(address);
  // The page is cached some time after it was loaded. A test that went on earlier might find
  // nothing kept.
  await expect
    .poll(() => page.evaluate(async (url) => !!(await caches.match(url)), address))
    .toBe(true);
  return {
    address,
    folder,
    async close() {
      // Open connections are cut first, as closing the server could otherwise wait for them. The
      // folder goes last, when nothing serves from it.
      site.server.closeAllConnections();
      await site.close();
      await project.close();
      await rm(folder, { recursive: true });
    },
  };
}

test('the next visit begins with the page that the browser kept', async ({ page }) => {
  const site = await visitSite(page);
  await page.goto(site.address);
  await expect(page.getByText('Home')).toBeVisible();
  // Only plain data comes back from the page, hence the conversion of the entry.
  const [visit] = await page.evaluate(() =>
    performance.getEntriesByType('navigation').map((entry) => entry.toJSON()),
  );
  expect(visit).toMatchObject({ deliveryType: 'cache-storage' });
  await site.close();
});

test('a newer player starts at the next visit', async ({ page }) => {
  const site = await visitSite(page);
  const program = (await readdir(site.folder)).find((file) => /^main-.*\.js$/.test(file))!;
  // The old name is gone from the server and from the index, so a request for the new one shows
  // that the new index was read.
  await rename(join(site.folder, program), join(site.folder, 'main-newer123.js'));
  const index = join(site.folder, 'index.html');
  await writeFile(index, (await readFile(index, 'utf8')).replaceAll(program, 'main-newer123.js'));

  // To look into the page would count as a press, and nobody's work is taken away by a newer player.
  const isStarted = page.waitForRequest('**/main-newer123.js');
  // The wait for the request is set up before the visit, or a quick request could be missed.
  await page.goto(site.address, { waitUntil: 'commit' });
  await isStarted;
  await expect(page.getByText('Home')).toBeVisible();
  await site.close();
});

test('what the server says in place of the player is shown, and not kept', async ({ page }) => {
  const site = await visitSite(page);
  const index = join(site.folder, 'index.html');
  const player = await readFile(index, 'utf8');
  await writeFile(index, 'Closed for today');
  await page.goto(site.address);
  await expect(page.getByText('Closed for today')).toBeVisible();

  // With the player back in place, "Home" can only appear if the notice was not kept as the page.
  await writeFile(index, player);
  await page.goto(site.address);
  await expect(page.getByText('Home')).toBeVisible();
  await site.close();
});
