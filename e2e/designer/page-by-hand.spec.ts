import { type Locator, type Page, expect, test } from '@playwright/test';
import { expectAccessible, launch, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

/** Drags as a hand does: the page looks at the way, too. */
async function drag(page: Page, from: Locator, to: Locator): Promise<void> {
  await from.scrollIntoViewIfNeeded();
  const [start, end] = [await from.boundingBox(), await to.boundingBox()];
  if (!start || !end) {
    throw new Error('nothing to drag');
  }
  await page.mouse.move(start.x + 10, start.y + 10);
  await page.mouse.down();
  await page.mouse.move(end.x + 40, end.y + 8, { steps: 8 });
  await expect(page.locator('.drop-line')).toBeVisible();
  await page.mouse.up();
}

test('a page with a form and a list is built by hand, and works', async ({ page }) => {
  const project = await serveDesigner();
  await launch(page, project);
  const application = page.locator('#app-emulator');
  const kind = (name: string) => page.locator('.palette').getByRole('button', { name });
  const field = (name: string) =>
    page.locator('#display-element-form').getByLabel(name, { exact: true }).first();
  const save = async () => {
    const button = page.getByRole('button', { name: 'Enregistrer', exact: true });
    await button.click();
    await expect(button).toBeDisabled();
  };

  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await page.getByText('Ajouter une page').click();
  await page.getByLabel('nom page').fill('orders');
  await page.getByRole('button', { name: 'Ajouter', exact: true }).click();
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue('orders');
  await page.getByText('Ajouter un élément').click();

  await drag(page, kind('Simple Form'), application);
  await drag(page, kind('Input with separate label'), application.locator('app-element').first());
  await field('label').fill('Order');
  await field('Clé de la Question (key)').fill('work');
  await save();

  await drag(page, kind('Submit button'), application.getByText('Order'));
  await field('Texte du bouton').fill('Keep it');
  await page.getByLabel('Sélectionner une action').selectOption('SubmitForm');
  await page.getByRole('button', { name: "Ajouter l'action" }).click();
  await field('type').selectOption('Enregistrement Base de données');
  await field('database').fill('visit');
  await expectAccessible(page);
  await save();

  // Below all that is there yet.
  await page.getByLabel('Page', { exact: true }).focus();
  await kind('Basic List').scrollIntoViewIfNeeded();
  await drag(page, kind('Basic List'), application.getByText('Keep it'));
  await field('database name').fill('visit');
  await save();
  await drag(page, kind('Label'), application.locator('.template'));
  await field('Eval text').fill('pageData.document.work');
  await save();

  await page.getByRole('switch', { name: 'Config' }).uncheck();
  await application.getByLabel('Order').fill('Three filters');
  await application.getByRole('button', { name: 'Keep it' }).click();
  await expect(application.getByText('Three filters')).toBeVisible();
  await project.close();
});
