import { expect, test } from '@playwright/test';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { page as pageOf, piece, serveProject } from './test-project.ts';

test('the first page arrives with at most 160 kB', async ({ page }) => {
  // A project that opens its database at launch waits for SQLite too.
  const withoutDatabase = { actionList: piece('ActionList', { actions: [] }) };
  const home = pageOf('home', [piece('Label', { text: 'Home' })]);
  const project = await serveProject([home], withoutDatabase);
  // Its pictures are no part of the player.
  await writeFile(join(project.folder, 'assets.json'), '[]');
  const sizes: Promise<number>[] = [];
  page.on('requestfinished', (request) => {
    // Nor is its configuration.
    if (request.url().startsWith(project.web)) {
      sizes.push(request.sizes().then((size) => size.responseHeadersSize + size.responseBodySize));
    }
  });
  await page.goto(project.web);
  await expect(page.getByText('Home')).toBeVisible();

  const transferred = (await Promise.all(sizes)).reduce((sum, size) => sum + size, 0);
  expect(transferred).toBeGreaterThan(100_000);
  expect(transferred).toBeLessThan(160_000);
  await project.close();
});
