/*
 * Takes one page, customers, through its settings in a single long test: the picture behind it,
 * the way back, its kind and its name. The steps build on each other, since the page found by the
 * picker at the start is the one that is changed, saved and at last renamed. After the saves and
 * the rename the emulator must still show the page.
 */
import { expect, test } from '@playwright/test';
import { launch, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

test('a page gets a picture behind it, another way back, kind and name', async ({ page }) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  const application = page.locator('#app-emulator');
  const settings = page.locator('details', { hasText: 'Modifier la page' });
  const save = async () => {
    await settings.getByRole('button', { name: 'Sauvegarder la page' }).click();
    // The mark for unsaved changes has to disappear before the test goes on.
    await expect(settings.getByText('pas encore enregistré')).toHaveCount(0);
  };
  await page.getByRole('tab', { name: 'Modifier une page' }).click();

  const picker = page.getByLabel('Page', { exact: true });
  // The search ignores case and finds the word anywhere in a name. Enter takes the first of the
  // three proposals, customers.
  await picker.fill('CUSTOM');
  const proposals = page.getByRole('listbox', { name: 'Pages' }).getByRole('option');
  await expect(proposals).toHaveText(['customers', 'new-customer', 'customer']);
  await picker.press('Enter');
  // No page has this name, so neither Enter nor leaving the field may change the choice: the
  // picker returns to 'customers'.
  await picker.fill('nowhere');
  await picker.press('Enter');
  await picker.press('Tab');
  await expect(picker).toHaveValue('customers');
  await settings.getByText('Modifier la page').click();

  await settings.getByRole('button', { name: 'Ajouter une image' }).click();
  await settings.getByLabel('Image de fond : URL').fill('/icons/icon.svg');
  const back = settings.getByLabel('Comportement bouton retour arrière');
  await back.selectOption('Revenir sur une page parmis celles indiquées');
  await settings.getByRole('button', { name: 'Ajouter une page' }).click();
  await settings.getByLabel('page 1').fill('home');
  await save();
  // The picture may be shown as an img or through a style; either way it has to be there exactly
  // once.
  await expect(application.locator('img[src$="icon.svg"], [style*="icon.svg"]')).toHaveCount(1);

  await back.selectOption('Executer des actions');
  await settings.getByLabel('Sélectionner une action').selectOption('Link');
  await settings.getByRole('button', { name: "Ajouter l'action" }).click();
  await settings.getByLabel('Changer type de page').selectOption('Modal');
  await save();
  await expect(application.getByText('Boulangerie Petit')).toBeVisible();

  await settings.getByLabel('Changement nom').fill('clients');
  // The page stays open under its new name, so the picker changes while the content remains.
  await settings.getByRole('button', { name: 'Modifier', exact: true }).click();
  await expect(picker).toHaveValue('clients');
  await expect(application.getByText('Boulangerie Petit')).toBeVisible();

  await project.close();
});
