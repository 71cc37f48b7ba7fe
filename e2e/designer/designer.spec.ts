import { type Page, expect, test } from '@playwright/test';
import { createRequire } from 'node:module';
import { type TestProject, serveProject } from '../player/test-project.ts';

const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

test.use({ viewport: { width: 1440, height: 900 } });

let project: TestProject;
test.slow();
test.beforeEach(async () => {
  project = await serveProject(undefined, undefined, {
    configDisplay: true,
    defaultProjectTag: 'DEV',
  });
});
test.afterEach(() => project.close());

async function launch(page: Page, branch?: string): Promise<void> {
  await page.goto(project.web);
  await page.getByLabel('Username').fill('designer');
  await page.getByLabel('Mot de passe').fill('Drawing-1');
  await page.getByLabel('Mot de passe').press('Enter');
  await page.getByLabel('Sélectionner un projet').selectOption('Maintenance rounds');
  if (branch) {
    await page.locator('#branch-selection').selectOption(branch);
  }
  await page.getByRole('button', { name: 'Lancer' }).click();
  // The sample fills its database first.
  await expect(page.getByRole('tab', { name: 'Modifier une page' })).toBeEnabled({
    timeout: 30_000,
  });
}

async function expectAccessible(page: Page): Promise<void> {
  await page.addScriptTag({ path: axe });
  const faults = await page.evaluate(async () => {
    const { violations } = await (globalThis as unknown as { axe: Axe }).axe.run({
      exclude: ['#app-emulator'],
    });
    return violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`);
  });
  expect.soft(faults).toEqual([]);
}

interface Axe {
  run(context: object): Promise<{ violations: { id: string; nodes: { html: string }[] }[] }>;
}

test('a label is changed, kept over a restart, pushed, and on the next phone', async ({ page }) => {
  const application = page.locator('#app-emulator');
  const pending = (count: number) =>
    page.getByRole('button', { name: `${count} commit(s) en attente` });
  await launch(page);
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
  await text.press('Enter');
  await expect(application.getByText('Rounds of the day')).toBeVisible();
  await expect(pending(1)).toBeVisible();

  await page.reload();
  await page.getByRole('button', { name: 'Charger projet en cours' }).click();
  await expect(application.getByText('Rounds of the day')).toBeVisible();

  await pending(1).click();
  await page.getByRole('button', { name: 'Tout sélectionner' }).click();
  await page.getByLabel('Fonctionnalité à enregistrer').fill('A friendlier title');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Avec fusion' }).click();
  await expect(pending(0)).toBeVisible();

  await page.goto(project.phone);
  await expect(page.getByText('Rounds of the day')).toBeVisible({ timeout: 30_000 });
});

test('the main branch says that it keeps nothing, and leads to the others', async ({ page }) => {
  await launch(page, 'master');
  await page.getByText('Sur « master », vos modifications ne sont pas gardées').waitFor();
  await page.getByRole('button', { name: 'Changer de branche' }).click();
  await expect(page.locator('#current-branch')).toBeFocused();
  await page.locator('#current-branch').selectOption('dev');
  await expect(page.getByText('Sur « master »')).toBeHidden();
});
