/*
 * Writes a test scenario in the designer, changes the order of its steps and launches it while it
 * is still unsaved. The request that leaves the browser shows whether the unsaved state was sent;
 * saving afterwards must leave one commit waiting.
 */
import { expect, test } from '@playwright/test';
import { expectAccessible, launch, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });

test('a scenario is written and launched before it is saved', async ({ page }) => {
  test.slow();
  const project = await serveDesigner();
  await launch(page, project);
  await page.getByRole('tab', { name: 'Tests' }).click();
  await page.getByRole('button', { name: 'Ajouter un scenario' }).click();
  await page.getByRole('button', { name: 'Sans nom' }).click();
  const scenarios = page.getByRole('region', { name: 'Scenarios' });
  await scenarios.getByLabel('Nom').fill('Open a visit');

  // A new step is called "A COMPLETER" until it has a description. It has to be described before
  // the next one is added, or two buttons would bear that name.
  const describe = async (description: string) => {
    await page.getByRole('button', { name: '+ Ajouter étape' }).click();
    await page.getByRole('button', { name: 'A COMPLETER' }).click();
    await scenarios.getByLabel('Description').last().fill(description);
    await page.getByRole('button', { name: 'Étape', exact: true }).click();
  };
  await describe('See the visit');
  await describe('Press the visit');
  // Moves the second step up by keyboard, so "Press the visit" comes first.
  await page.getByRole('button', { name: "Déplacer l'étape 2" }).press('ArrowUp');
  await expectAccessible(page);

  // The wait begins before the press, or a quick request could be missed.
  const launched = page.waitForRequest('**/launch');
  await page.getByRole('button', { name: 'Lancer les tests' }).click();
  const { tests } = (await launched).postDataJSON() as {
    tests: { scenarios: { name: string; steps: { description: string }[] }[] };
  };
  expect(tests.scenarios.map(({ name }) => name)).toEqual(['Open a visit']);
  expect(tests.scenarios[0].steps.map(({ description }) => description)).toEqual([
    'Press the visit',
    'See the visit',
  ]);
  await expect(page.getByText('IN_PROGRESS')).toBeVisible();

  await page.getByRole('button', { name: 'Enregistrer' }).click();
  await expect(page.getByText('à enregistrer')).toBeHidden();
  await expect(page.getByRole('button', { name: '1 commit(s) en attente' })).toBeVisible();
  await project.close();
});
