/*
 * Checks what becomes of changes when one project is edited from two places. Two designers are
 * pages in separate browser contexts, while two tabs are pages of the same context and share its
 * storage. In the tests with a colleague both start from the same state and change something, then
 * one pushes and the other has to merge. The helpers work on the page they are given, so the order
 * of their calls decides who comes first.
 */
import { expect, test } from '@playwright/test';
import type { Browser, Page } from '@playwright/test';
import { page as pageOf, piece, serveProject } from '../player/test-project.ts';
import type { TestProject } from '../player/test-project.ts';
import { expectAccessible, launch, push, serveDesigner, waitForProject } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

let project: TestProject;
test.beforeEach(async () => (project = await serveDesigner()));
test.afterEach(() => project.close());

const applicationOf = (page: Page) => page.locator('#app-emulator');

/**
 * browser.newPage makes a new context, so this designer shares neither storage nor session with
 * the page of the test. The caller has to close it.
 */
async function addDesigner(browser: Browser): Promise<Page> {
  const page = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await launch(page, project);
  return page;
}

async function rename(page: Page, shown: string, text: string): Promise<void> {
  const application = applicationOf(page);
  await application.getByText(shown, { exact: true }).first().click({ button: 'right' });
  // Matches 'Texte' for a label and 'Texte du bouton' for a button, and nothing longer, so the
  // helper serves both kinds.
  const field = page.getByLabel(/^Texte( du bouton)?$/);
  await field.fill(text);
  // Saves from the keyboard; the wait below makes sure that the new text has reached the emulator.
  await field.press('Control+Enter');
  await expect(application.getByText(text)).toBeVisible();
}

async function changeText(page: Page, key: string, text: string): Promise<void> {
  await page.getByRole('tab', { name: 'Trads' }).click();
  await page.getByLabel('Langue', { exact: true }).selectOption('en');
  const table = page.getByLabel('Traductions');
  // Replaces from the key to the end of its line, so texts under other keys are not touched.
  await table.fill((await table.inputValue()).replace(new RegExp(`${key}:.*`), `${key}:${text}`));
  await page.getByRole('button', { name: 'Sauvegarder' }).click();
}

async function changeSetting(page: Page, name: string, value: string): Promise<void> {
  await page.getByRole('tab', { name: 'Config globale' }).click();
  await page.getByRole('textbox', { name }).fill(value);
  await page.getByRole('button', { name: 'Enregistrer configuration' }).click();
  // The count is fixed at 3, so this works only as the third change, after one rename and one
  // changed text.
  await expect(page.getByRole('button', { name: '3 commit(s) en attente' })).toBeVisible();
}

/**
 * Pushes all waiting commits with a merge and returns without waiting for the result, because a
 * question about a conflict may come next.
 */
async function pushAll(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'commit(s) en attente' }).click();
  await page.getByRole('button', { name: 'Tout sélectionner' }).click();
  await page.getByLabel('Fonctionnalité à enregistrer').fill('A shorter word');
  await page.getByRole('button', { name: 'Avec fusion' }).click();
}

test('two change other labels, texts and settings, and everybody gets both', async ({
  page,
  browser,
}) => {
  // The colleague is launched before anything is changed, so both begin with the same project and
  // neither knows of the other's work.
  const colleague = await addDesigner(browser);
  await launch(page, project);
  await rename(page, "Today's round", 'Rounds of the day');
  await rename(colleague, 'Done', 'Finished');
  await changeText(page, 'help.title', 'Clients');
  await changeText(colleague, 'records.title', 'Files');
  await changeSetting(page, 'Nom du bucket S3', 'pictures');
  await changeSetting(colleague, 'Chemin du fichier S3', 'of/today');
  await push(page, 'A friendlier title');
  // The second push meets what the first one stored. As the two changed different things, it has
  // to go through without a question.
  await push(colleague, 'A shorter word');
  await expect(applicationOf(colleague).getByText('Rounds of the day')).toBeVisible();
  await expect(applicationOf(colleague).getByText('Finished')).toBeVisible();
  await colleague.getByRole('tab', { name: 'Config globale' }).click();
  // Both changed the settings and the English texts, but under different names. Finding both
  // values here shows that the later push did not overwrite the earlier one.
  await expect(colleague.getByRole('textbox', { name: 'Nom du bucket S3' })).toHaveValue(
    'pictures',
  );
  await expect(colleague.getByRole('textbox', { name: 'Chemin du fichier S3' })).toHaveValue(
    'of/today',
  );
  await colleague.getByRole('tab', { name: 'Trads' }).click();
  await colleague.getByLabel('Langue', { exact: true }).selectOption('en');
  const table = colleague.getByLabel('Traductions');
  await expect(table).toHaveValue(/help\.title:Clients/);
  await expect(table).toHaveValue(/records\.title:Files/);

  await page.goto(project.phone);
  await expect(page.getByText('Rounds of the day')).toBeVisible();
  await expect(page.getByText('Finished')).toBeVisible();
  await colleague.close();
});

test('whoever changed the same label as a colleague is asked, and chooses', async ({
  page,
  browser,
}) => {
  const colleague = await addDesigner(browser);
  await launch(page, project);
  await rename(page, "Today's round", 'Rounds of the day');
  // The same label gets two different texts, which cannot be merged without a decision. The page
  // pushes first, so the colleague is the one who is asked.
  await rename(colleague, "Today's round", 'What to do');
  await push(page, 'A friendlier title');

  await pushAll(colleague);
  const question = colleague.getByRole('dialog');
  await expect(question).toContainText(/le texte de Label-/);
  await expectAccessible(colleague);
  // Cancelling must lose nothing: the commit is still waiting and the colleague's own text is
  // still shown.
  await question.getByRole('button', { name: 'Annuler' }).click();
  await expect(colleague.getByRole('button', { name: '1 commit(s) en attente' })).toBeVisible();
  await expect(applicationOf(colleague).getByText('What to do')).toBeVisible();

  await pushAll(colleague);
  // The locator is evaluated again, so it finds the second dialog. Choosing the other's text
  // settles the conflict: no commit is left, and 'What to do' gives way to 'Rounds of the day'.
  await question.getByLabel('la sienne').check();
  await question.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(colleague.getByRole('button', { name: '0 commit(s) en attente' })).toBeVisible();
  await expect(applicationOf(colleague).getByText('Rounds of the day')).toBeVisible();
  await colleague.close();
});

test('a commit that is deleted is gone from the page at once, and stays away', async ({ page }) => {
  await launch(page, project);
  await rename(page, "Today's round", 'Rounds of the day');
  await rename(page, 'Done', 'Finished');
  await page.getByRole('button', { name: '2 commit(s) en attente' }).click();
  const list = page.getByRole('dialog', { name: 'Commits en attente' });
  // The first entry is the change of the title: once it is deleted the old title returns, while
  // 'Finished' from the other commit stays.
  await list
    .getByRole('button', { name: /^Supprimer / })
    .first()
    .click();
  await page
    .getByRole('alertdialog', { name: 'Supprimer' })
    .getByRole('button', { name: 'OK' })
    .click();
  const application = applicationOf(page);
  await expect(application.getByText("Today's round")).toBeVisible();
  await expect(application.getByText('Finished')).toBeVisible();
  await list.getByRole('button', { name: 'Fermer' }).click();

  // Only the remaining commit is pushed. The phone then shows that the deleted one did not come
  // along.
  await push(page, 'A shorter word');
  await page.goto(project.phone);
  await expect(page.getByText("Today's round")).toBeVisible();
  await expect(page.getByText('Finished')).toBeVisible();
});

test('two tabs of one browser keep and show what was done in the other', async ({ page }) => {
  const labels = ['one', 'two'].map((text) => piece('Label', { text }));
  // A database belongs to one tab alone.
  const actionList = piece('ActionList', { actions: [] });
  const environment = { configDisplay: true };
  const small = await serveProject([pageOf('home', labels)], { actionList }, environment);
  await launch(page, small);
  // A page from the same context is a second tab of the same browser, with the same storage.
  const other = await page.context().newPage();
  await other.goto(small.web);
  await other.getByLabel('Sélectionner un projet').selectOption('Maintenance rounds');
  await other.getByRole('button', { name: 'Lancer' }).click();
  await waitForProject(other);
  await applicationOf(other).getByText('two').click({ button: 'right' });
  const field = other.getByLabel('Texte', { exact: true });
  // Typed but not saved, while the first tab changes the other label. That change has to show up
  // here without wiping out this text.
  await field.fill('second');
  await rename(page, 'one', 'first');
  await expect(applicationOf(other).getByText('first')).toBeVisible();
  // What was typed meanwhile is still there.
  await field.press('Control+Enter');
  await expect(applicationOf(page).getByText('second')).toBeVisible();
  await push(page, 'Both changes');
  // The push was made in the first tab, yet the second must not keep its commits waiting.
  await expect(other.getByRole('button', { name: '0 commit(s) en attente' })).toBeVisible();
  for (const tab of [page, other]) {
    await expect(applicationOf(tab).getByText('first')).toBeVisible();
    await expect(applicationOf(tab).getByText('second')).toBeVisible();
  }
  await small.close();
});
