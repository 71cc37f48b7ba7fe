/*
 * Edits a text in the designer's live mode and expects each new text on a second page of phone
 * size that has "Auto reload" switched on. The phone has to follow the application before the
 * first edit, and a fault is set up after that edit so that a later save meets a refusal.
 */
import { expect, test } from '@playwright/test';
import type { Switch } from '../../peers/journal.ts';
import { launch, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

test('a phone that follows shows each edit, also one that the server refused first', async ({
  page,
  browser,
}) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev', 'Parts orders');
  await page.getByRole('switch', { name: 'Mode live' }).check();
  await expect(page.getByText('Sauvegarde live réussie')).toBeVisible();

  const phone = await browser.newPage({ viewport: { width: 400, height: 780 } });
  await phone.goto(project.phone);
  await phone.getByText('Menu').click();
  await phone.getByText('Other applications').click();
  await phone.getByRole('switch', { name: 'Auto reload' }).click();
  await phone.getByLabel('Application').fill('orders01');
  await phone.getByLabel('Application').press('Enter');
  await expect(phone.getByText('Sign in with your Atelier Nord address.')).toBeVisible();

  await page.locator('#app-emulator').getByText('Sign in with').click({ button: 'right' });
  // Returns once the phone shows the text, so no edit starts before the one before it has arrived.
  const edit = async (text: string) => {
    await page.getByLabel('Texte', { exact: true }).fill(text);
    await page.getByLabel('Texte', { exact: true }).press('Control+Enter');
    await expect(phone.getByText(text)).toBeVisible();
  };
  await edit('Who are you?');
  // With times at 1 the status 500 is meant for a single save, so "Who is there?" has to arrive by
  // a later one.
  const fault: Switch = { path: '/config/orders01/save-config-live', times: 1, status: 500 };
  await page.request.put(`${project.peers}/journal/switches`, { data: [fault] });
  await edit('Who is there?');
  await edit('Welcome back');
  await phone.close();
  await project.close();
});
