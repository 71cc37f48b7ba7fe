/*
 * Changes a style class and the texts of two languages in the designer, and checks what the
 * emulator and, for the texts, the phone make of it. A fresh project is served before each test
 * and closed after it, so that no change reaches the next one. The first test compares computed
 * font sizes, because a rename must not be visible; the second prepares the translations on disk
 * before the designer is launched.
 */
import { expect, test } from '@playwright/test';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { TestProject } from '../player/test-project.ts';
import { expectAccessible, launch, push, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });

let project: TestProject;
test.slow();
test.beforeEach(async () => (project = await serveDesigner()));
test.afterEach(() => project.close());

test('a style class gets another name on all pages, and the application looks the same', async ({
  page,
}) => {
  await launch(page, project);
  const title = page.locator('#app-emulator').getByText("Today's round");
  // Reads the size the browser really uses, whatever the class is called.
  const sizeOf = () => title.evaluate((element) => getComputedStyle(element).fontSize);
  await expect(title).toBeVisible();
  const size = await sizeOf();

  await page.getByRole('tab', { name: 'CSS' }).click();
  const rename = async (newName: string) => {
    await page.getByLabel('Nouveau nom de title').fill(newName);
    await page.getByRole('button', { name: 'Renommer title' }).click();
  };
  // This name is taken by another class, so the rename is refused with a message. title is still
  // there for the second try.
  await rename('primary');
  await expect(page.getByText('La classe primary existe déjà')).toBeVisible();
  await expectAccessible(page);
  await rename('headline');
  await expect(page.getByLabel('Nouveau nom de headline')).toBeVisible();
  await expect(page.getByRole('button', { name: '1 commit(s) en attente' })).toBeVisible();
  await expect(title).toBeVisible();
  expect(await sizeOf()).toBe(size);

  // The class goes on under its new name, and is edited where an element uses it.
  await title.click({ button: 'right' });
  await expect(page.getByLabel('Style', { exact: true })).toHaveValue('headline');
  await page.getByRole('button', { name: 'Style', exact: true }).click();
  // The sizes of the sample are shares of what the browser is set to.
  await page.getByLabel('valeur web').first().fill('250');
  await expectAccessible(page);
  await page.getByRole('dialog').getByRole('button', { name: 'Enregistrer' }).click();
  // 250 percent of the browser's default of 16 pixels makes 40. The size is asked for repeatedly,
  // since the new style may arrive a moment after the dialog was saved.
  await expect.poll(sizeOf).toBe('40px');
  // The rename and the change of size count as separate commits.
  await expect(page.getByRole('button', { name: '2 commit(s) en attente' })).toBeVisible();
});

test('texts of two languages are edited, shown at once, and on the next phone', async ({
  page,
}) => {
  const file = join(project.folder, 'translations.json');
  const texts = JSON.parse(await readFile(file, 'utf8')) as Record<string, Record<string, string>>;
  // A text with a line break is put in before the launch, as the table in the designer keeps each
  // text on one line. The end of the test finds it unharmed on the phone.
  texts['fr']['help.text'] = 'Une ligne\net une autre';
  await writeFile(file, JSON.stringify(texts));
  await launch(page, project);
  const application = page.locator('#app-emulator');

  await page.getByRole('tab', { name: 'Trads' }).click();
  const table = page.getByLabel('Traductions');
  const edit = async (locale: string, text: string) => {
    await page.getByLabel('Langue', { exact: true }).selectOption(locale);
    // The dot stops at the end of the line, so only the line of home.title is replaced and the
    // other texts stay as they are.
    await table.fill((await table.inputValue()).replace(/home\.title:.*/, `home.title:${text}`));
  };
  // The French text is typed first and the language changed without saving. Its colons also check
  // that only the first one on a line ends the key.
  await edit('fr', 'Départ : 08:00');
  await expect(page.getByText('help.text')).toBeVisible();
  await edit('en', 'Start: 08:00');
  await page.getByRole('button', { name: 'Sauvegarder' }).click();
  await expect(application.getByText('Start: 08:00')).toBeVisible();

  // What was typed in the other language is still there, also after a look elsewhere.
  await application.getByText('Customers').click({ button: 'right' });
  await page.getByRole('tab', { name: 'Trads' }).click();
  await page.getByLabel('Langue', { exact: true }).selectOption('fr');
  await expect(table).toHaveValue(/home\.title:Départ : 08:00/);
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Sauvegarder' }).click();
  await application.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Français', exact: true }).click();
  await expect(application.getByText('Départ : 08:00')).toBeVisible();

  await push(page, 'The day begins at eight');
  await page.goto(project.phone);
  // The phone begins in English, and the new text may take a while to arrive.
  await expect(page.getByText('Start: 08:00')).toBeVisible({ timeout: 30_000 });
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByText('Français').click();
  await expect(page.getByText('Départ : 08:00')).toBeVisible();
  await page.getByRole('button', { name: 'Menu' }).click();
  await page.getByRole('button', { name: 'Comment ça marche' }).click();
  // getByText treats a line break like a space, so this matches the two lines written at the
  // beginning.
  await expect(page.getByText('Une ligne et une autre')).toBeVisible();
});
