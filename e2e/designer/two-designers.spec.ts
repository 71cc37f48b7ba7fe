import { type Page, expect, test } from '@playwright/test';
import { launch, push, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

async function rename(page: Page, shown: string, text: string): Promise<void> {
  const application = page.locator('#app-emulator');
  await application.getByText(shown, { exact: true }).first().click({ button: 'right' });
  const field = page.getByLabel(/^Texte( du bouton)?$/);
  await field.fill(text);
  await field.press('Control+Enter');
  await expect(application.getByText(text)).toBeVisible();
}

test('whoever pushes a page that a colleague changed meanwhile is asked first', async ({
  page,
  browser,
}) => {
  const project = await serveDesigner();
  const colleague = await browser.newPage({ viewport: { width: 1440, height: 900 } });
  await launch(page, project);
  await launch(colleague, project);
  await rename(page, "Today's round", 'Rounds of the day');
  await rename(colleague, 'Done', 'Finished');
  await push(page, 'A friendlier title');

  await colleague.getByRole('button', { name: 'commit(s) en attente' }).click();
  await colleague.getByRole('button', { name: 'Tout sélectionner' }).click();
  await colleague.getByLabel('Fonctionnalité à enregistrer').fill('A shorter word');
  await colleague.getByRole('button', { name: 'Avec fusion' }).click();
  const question = colleague.getByRole('dialog');
  await expect(question).toContainText('la page home');
  await question.getByRole('button', { name: 'Annuler' }).click();
  await expect(colleague.getByRole('button', { name: '1 commit(s) en attente' })).toBeVisible();

  await page.goto(project.phone);
  await expect(page.getByText('Rounds of the day')).toBeVisible();
  await expect(page.getByText('Done')).toBeVisible();
  await colleague.close();
  await project.close();
});
