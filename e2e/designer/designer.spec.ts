/*
 * Takes the designer through its main path, from a changed label to the phone that shows it, and
 * through some special situations: the main branch, a narrow window and an element that the
 * designer does not know. Each test gets a freshly served project and launches it itself, so that
 * a test can first change the size of the window or the files on disk.
 */
import { expect, test } from '@playwright/test';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { piece } from '../player/test-project.ts';
import type { Piece, TestProject } from '../player/test-project.ts';
import { expectAccessible, launch, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });

let project: TestProject;
test.slow();
test.beforeEach(async () => {
  project = await serveDesigner();
});
test.afterEach(() => project.close());

test('a label is changed, kept over a restart, pushed, and on the next phone', async ({ page }) => {
  const application = page.locator('#app-emulator');
  // The button shows how many saved changes have not been pushed yet.
  const pending = (count: number) =>
    page.getByRole('button', { name: `${count} commit(s) en attente` });
  // dispatchEvent returns false if a listener prevented the event, which is how a page asks before
  // it is closed. Turned round, true means that it would ask.
  const isClosingAsked = () =>
    page.evaluate(() => !dispatchEvent(new Event('beforeunload', { cancelable: true })));
  await launch(page, project);
  await expect(pending(0)).toBeEnabled();

  await application.getByText("Today's round").click({ button: 'right' });
  const text = page.getByLabel('Texte', { exact: true });
  await text.fill('Rounds of the day');
  await expectAccessible(page);

  // What is typed waits while another element is looked at.
  await application.getByText('Customers').click({ button: 'right' });
  await expect(page.getByLabel('Texte du bouton', { exact: true })).toBeVisible();
  await application.getByText("Today's round").click({ button: 'right' });
  await expect(text).toHaveValue('Rounds of the day');
  // The text is typed but not saved, so closing would lose it. After Enter it is kept as one
  // waiting commit, and the question is no longer needed.
  await expect.poll(isClosingAsked).toBe(true);
  await text.press('Enter');
  await expect(application.getByText('Rounds of the day')).toBeVisible();
  await expect(pending(1)).toBeVisible();
  await expect.poll(isClosingAsked).toBe(false);

  // The saved label must outlast a reload before anything has been pushed.
  await page.reload();
  await page.getByRole('button', { name: 'Charger projet en cours' }).click();
  await expect(application.getByText('Rounds of the day')).toBeVisible();

  await pending(1).click();
  await page.getByRole('button', { name: 'Tout sélectionner' }).click();
  await page.getByLabel('Fonctionnalité à enregistrer').fill('A friendlier title');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Avec fusion' }).click();
  await expect(pending(0)).toBeVisible();

  // The phone loads the pushed version from the start and fills its database first, which may take
  // longer than usual.
  await page.goto(project.phone);
  await expect(page.getByText('Rounds of the day')).toBeVisible({ timeout: 30_000 });
});

test('the main branch says that it keeps nothing, and leads to the others', async ({ page }) => {
  await launch(page, project, 'master');
  await page.getByText('Sur « master », vos modifications ne sont pas gardées').waitFor();
  await page.getByRole('button', { name: 'Changer de branche' }).click();
  // The button changes nothing by itself; it takes the focus to the list of branches.
  await expect(page.locator('#current-branch')).toBeFocused();
  await page.locator('#current-branch').selectOption('dev');
  await expect(page.getByText('Sur « master »')).toBeHidden();
});

test('a narrow window shows the application below, and the form of what is chosen there', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1000, height: 800 });
  await launch(page, project);
  const title = page.locator('#app-emulator').getByText("Today's round");
  // At this width the simulator lies below the visible part. The press scrolls down to it, and the
  // form of the title must then come into view by itself.
  await expect(title).not.toBeInViewport();
  await title.click({ button: 'right' });
  await expect(page.getByLabel('Texte', { exact: true })).toBeInViewport();
});

test('a narrow window stays at the form of an element that comes at the end of the page', async ({
  page,
}) => {
  await page.setViewportSize({ width: 1000, height: 800 });
  await launch(page, project);
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await page.getByText('Ajouter un élément', { exact: true }).click();
  // The new label is put at the end of the page, far from the form. The window must nevertheless
  // stay where its form begins.
  await page.locator('.palette').getByRole('button', { name: 'Label', exact: true }).click();
  await expect(page.locator('#app-emulator').getByText('Texte label à définir')).toBeVisible();
  await expect(page.getByRole('heading', { name: 'Label', exact: true })).toBeInViewport();
});

test('a page with an element of a newer designer opens, and says what is missing', async ({
  page,
}) => {
  // The unknown element is written into the page before the launch, so the designer meets it when
  // it first opens the project. It stands before the others, which shows that those after it are
  // still drawn.
  const file = join(project.folder, 'pages/home.json');
  const home = JSON.parse(await readFile(file, 'utf8')) as Piece;
  (home.object['elements'] as Piece[]).unshift(piece('Newer'));
  await writeFile(file, JSON.stringify(home));
  await launch(page, project);
  await expect(page.getByText(/L'application a échoué.*home.*Newer/)).toBeVisible();
  await expect(page.locator('#app-emulator').getByText("Today's round")).toBeVisible();
});
