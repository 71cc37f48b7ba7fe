import { type Page, expect, test } from '@playwright/test';
import { choosePage, launch, serveDesigner, waitForProject } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.setTimeout(120_000);

const application = (page: Page) => page.locator('#app-emulator');
const field = (page: Page, name: string) =>
  page.locator('#display-element-form').getByLabel(name, { exact: true });

async function openPage(page: Page, route: string): Promise<void> {
  await choosePage(page, route);
  await expect(application(page).getByRole('heading', { name: route })).toBeAttached();
}

/** Makes a page with one button, whose general settings are then open. */
async function makeButton(page: Page, route: string, text: string): Promise<void> {
  await page.getByText('Ajouter une page').click();
  await page.getByLabel('nom page').fill(route);
  await page.getByLabel('nom page').press('Enter');
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue(route);
  await page.locator('.palette').getByRole('button', { name: 'Simple button' }).click();
  await field(page, 'Texte du bouton').fill(text);
  await page.getByText('Informations générales et héritage').click();
}

async function save(page: Page): Promise<void> {
  const button = page.getByRole('button', { name: 'Enregistrer', exact: true });
  await button.click();
  await expect(button).toBeDisabled();
}

test('a button follows another one in its text, until that is deleted', async ({ page }) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await makeButton(page, 'origin', 'Send');
  await page.getByLabel('Définir cet élément comme origine potentielle').check();
  await page.getByLabel("Nom d'élement pour héritage").fill('Main button');
  await save(page);

  await makeButton(page, 'follower', 'Own');
  await page.getByLabel("Hériter de l'origine").selectOption('Main button');
  await page.getByRole('dialog').getByRole('button', { name: 'OK' }).click();
  await page.getByLabel("Suit l'origine : textWrap").uncheck();
  await save(page);

  await openPage(page, 'origin');
  const button = application(page).locator('app-element');
  await button.click();
  await expect(page.locator('.picked')).toHaveClass(/is-origin/);
  await field(page, 'Texte du bouton').fill('Send now');
  await field(page, 'textWrap').selectOption('Oui');
  await save(page);
  await openPage(page, 'follower');
  await button.click();
  await expect(field(page, 'Texte du bouton')).toHaveValue('Send now');
  await expect(field(page, 'textWrap')).toHaveValue('Non');

  await openPage(page, 'origin');
  await button.click();
  await page.getByRole('button', { name: 'Supprimer élément' }).click();
  const agreement = page.getByRole('dialog').getByRole('button', { name: 'Supprimer' });
  await expect(agreement).toBeFocused();
  await agreement.press('Enter');
  await page.getByRole('button', { name: 'Déconnecter toutes les cibles' }).click();
  await expect(button).toHaveCount(0);

  await page.reload();
  await page.getByRole('button', { name: 'Charger projet en cours' }).click();
  await waitForProject(page);
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue('origin');
  await openPage(page, 'follower');
  await button.click({ button: 'right' });
  await field(page, 'Texte du bouton').fill('Alone');
  await save(page);
  await expect(button).toHaveText('Alone');
  await project.close();
});
