/*
 * Sends four files at once through the designer, one of which is answered with a refusal by the
 * test itself, and takes one of the other three into the version as "cover", the name that a
 * picture on the first page asks for. The width of the drawn image serves as its identity: the
 * width seen in the simulator has to come back on the phone page, first online and then after a
 * reload without network.
 */
import { expect, test } from '@playwright/test';
import type { Locator } from '@playwright/test';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { isApplicationKept, piece } from '../player/test-project.ts';
import type { Piece } from '../player/test-project.ts';
import { expectAccessible, launch, push, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });

test('files are sent together, and one of them shows in a picture, also offline', async ({
  page,
  context,
}) => {
  test.slow();
  const project = await serveDesigner();
  // A picture on the first page shows whatever the version calls "cover".
  const file = join(project.folder, 'pages/home.json');
  const home = JSON.parse(await readFile(file, 'utf8')) as Piece & {
    object: { elements: Piece[] };
  };
  // evalAsset holds an expression, so the name needs its own inner quotes to be a string.
  home.object.elements.push(piece('Picture', { type: 'evalAsset', evalAsset: "'cover'" }));
  await writeFile(file, JSON.stringify(home));
  // naturalWidth is 0 until the image has loaded, so polling it also waits for the file.
  const widthOf = (picture: Locator) =>
    picture.evaluate((image: HTMLImageElement) => image.naturalWidth);
  await launch(page, project);

  await page.getByRole('tab', { name: 'Assets' }).click();
  await page.getByRole('tab', { name: 'Tous les assets' }).click();
  // Requests for the GIF get a made-up 413, and the others go on to the server. The header lets a
  // page of another origin read the answer and its message.
  await page.route('**/asset/*/create', async (route) => {
    const { contentType } = (route.request().postDataJSON() ?? {}) as { contentType?: string };
    await (contentType === 'image/gif'
      ? route.fulfill({
          status: 413,
          headers: { 'access-control-allow-origin': '*' },
          json: { message: 'too large' },
        })
      : route.continue());
  });
  await page
    .getByLabel('Fichiers')
    .setInputFiles([
      picture('one.svg', 111),
      picture('two.svg', 222),
      { name: 'refused.gif', mimeType: 'image/gif', buffer: Buffer.from('GIF89a') },
      picture('README', 333),
    ]);
  await expect(page.getByRole('listitem').filter({ hasText: 'refused.gif' })).toContainText(
    'too large',
  );
  const use = page.getByRole('button', { name: 'Utiliser dans la version actuelle' });
  await expect(use).toHaveCount(3);
  await expectAccessible(page);

  // Using a file takes its button away, so three buttons become two.
  await use.first().click();
  await expect(use).toHaveCount(2);
  await page.getByRole('tab', { name: 'Assets de la configuration actuelle (2)' }).click();
  const name = page.getByRole('textbox', { name: 'Nom de' }).last();
  await name.fill('cover');
  await name.press('Enter');
  const inSimulator = page.locator('#app-emulator img').first();
  await expect.poll(() => widthOf(inSimulator)).toBeGreaterThan(100);
  // The test leaves open which of the three files came first, so it remembers the width instead of
  // expecting a fixed one.
  const width = await widthOf(inSimulator);
  expect([111, 222, 333]).toContain(width);

  await push(page, 'Another picture on top');
  await page.goto(project.phone);
  const onPhone = page.locator('app-dynamic-page img').first();
  await expect.poll(() => widthOf(onPhone), { timeout: 30_000 }).toBe(width);
  // The reload below has no network, so the application has to be kept before the connection is
  // cut.
  await expect.poll(() => page.evaluate(isApplicationKept), { timeout: 45_000 }).toBe(true);
  await context.setOffline(true);
  await page.reload();
  await expect.poll(() => widthOf(onPhone)).toBe(width);
  await project.close();
});

function picture(name: string, width: number) {
  const content = `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="100"/>`;
  return { name, mimeType: 'image/svg+xml', buffer: Buffer.from(content) };
}
