/*
 * Sets up a server as README describes and uses it from two browsers that stand for separate
 * machines. One orders a part with a large picture, the other has to see the order and its
 * thumbnail, and a designer signs in on a third site. At the end the sites are stopped and both
 * browsers must still show the order from what they kept.
 */
import { expect, test } from '@playwright/test';
import { randomBytes } from 'node:crypto';
import { cp, mkdir, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { followReadme, hasNginx } from './own-server.ts';
import type { OwnServer } from './own-server.ts';
import { isApplicationKept } from './test-project.ts';

let server: OwnServer;
// The server is not set when the test is skipped or its setup fails, hence the question mark.
test.afterEach(() => server?.close());

/**
 * Replaces the first match, or every match if the expression is global. Without a match the file
 * stays as it was and nothing is reported, so the expressions have to fit the sample files.
 */
async function insert(file: string, place: RegExp, text: string): Promise<void> {
  await writeFile(file, (await readFile(file, 'utf8')).replace(place, text));
}

/** The sample whose users sign in, with pictures of what they order. */
async function prepareProjects(folder: string): Promise<void> {
  await cp(join(import.meta.dirname, '../../peers/projects'), folder, { recursive: true });
  const visit = await readFile(join(folder, 'maintenance01/pages/visit.json'), 'utf8');
  // Takes the shortest stretch from the class to the name that ends the question, across lines. If
  // the sample page no longer holds it, the destructuring throws.
  const [question] = /\{\s*"class": "MediaQuestion"[^]*?"MediaQuestion-photos"\s*\}\s*\}/.exec(
    visit,
  )!;
  // A lookahead matches a place and no characters, so the question is put before the button
  // without replacing any of it.
  const submit = /(?=\{\s*"class": "SubmitButton")/;
  await insert(join(folder, 'orders01/pages/order.json'), submit, `${question},`);
  const column = '{ "name": "photos", "type": "IMAGE" },';
  // Global, so that the column is added before each "customer" entry in the configuration.
  const customer = /(?=\{\s*"name": "customer")/g;
  await insert(join(folder, 'orders01/global-config.json'), customer, column);
}

/** A bitmap of noise, which no format makes much smaller. Devices send several megabytes of it. */
function createPicture(width: number, height: number): Buffer {
  // The 54 bytes are a file header of 14 and an information header of 40, after which the pixels
  // start. Rows of a bitmap are filled up to multiples of 4 bytes; none is added here, so the
  // width has to suit: 1360 pixels take 4080 bytes. With 1280 rows the picture has 5,222,454 bytes
  // in all.
  const header = Buffer.alloc(54);
  header.write('BM');
  header.writeUInt32LE(header.length, 10);
  header.writeUInt32LE(40, 14);
  header.writeInt32LE(width, 18);
  header.writeInt32LE(height, 22);
  header.writeUInt16LE(1, 26);
  header.writeUInt16LE(24, 28);
  return Buffer.concat([header, randomBytes(width * height * 3)]);
}

test('a server that was set up by README serves other machines', async () => {
  test.skip(!hasNginx, 'needs nginx');
  test.slow();
  const folder = test.info().outputPath('server');
  const projects = join(folder, 'projects');
  await mkdir(folder, { recursive: true });
  await prepareProjects(projects);
  server = await followReadme(folder, projects);
  const environment = join(folder, 'phone.example/environment.json');
  // The folder of the site exists only after README was followed. The lookbehind keeps the key and
  // swaps only the project's code.
  await insert(environment, /(?<="defaultProjectCode": ")\w+/, 'orders01');

  const devices = [await server.openBrowser('one'), await server.openBrowser('other')];
  const [one, other] = devices.flatMap((device) => device.pages());
  for (const page of [one, other]) {
    await page.goto('https://phone.example');
    await page.getByRole('textbox', { name: 'E-mail' }).fill('lea@atelier-nord.example');
    await page.getByRole('textbox', { name: 'Password' }).fill(server.passwords.get('lea')!);
    await page.getByRole('button', { name: 'Sign in' }).click();
    await expect(page.getByText('Your orders')).toBeVisible();
  }

  await one.getByText('New order').click();
  await one.getByRole('textbox', { name: 'Part' }).fill('Oil filter');
  await one.getByText('photos.take').click();
  const picture = { name: 'a.bmp', mimeType: 'image/bmp', buffer: createPicture(1360, 1280) };
  await one.locator('dialog input[type=file]').setInputFiles(picture);
  await expect(one.locator('.media-img')).toHaveCount(1);
  await one.getByRole('button', { name: 'Order' }).click();
  await expect(one.getByText('Ordered')).toBeVisible();

  // Listening starts before the reload, because the response could otherwise pass unnoticed while
  // the test waits for the text.
  const thumbnail = other.waitForResponse(/^https:\/\/config\.example\/.*\/media-files\//);
  await other.reload();
  await expect(other.getByText('Oil filter')).toBeVisible();
  expect((await thumbnail).ok()).toBe(true);

  const designer = await devices[0].newPage();
  await designer.goto('https://designer.example');
  await designer.getByLabel('Username').fill('designer');
  await designer.getByLabel('Mot de passe').fill(server.passwords.get('designer')!);
  await designer.getByLabel('Mot de passe').press('Enter');
  await expect(designer.getByLabel('Sélectionner un projet')).toBeVisible();

  for (const page of [one, other]) {
    // Stopping the sites any earlier would make the reload fail, as the browser keeps the
    // application in the background.
    await expect.poll(() => page.evaluate(isApplicationKept), { timeout: 45_000 }).toBe(true);
  }
  server.stopSites();
  for (const page of [one, other]) {
    await page.reload();
    await expect(page.getByText('Oil filter')).toBeVisible();
  }
  await Promise.all(devices.map((device) => device.close()));
});
