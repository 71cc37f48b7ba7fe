/*
 * Holds the steps that the tests of the designer share: serving the sample project, signing in,
 * launching a project, choosing a page and pushing. The usual path is serveDesigner, then launch,
 * which signs in by itself and returns once the project can be edited; choosePage and push need
 * that state. expectAccessible can be called on whatever the page shows at that moment.
 */
import { expect } from '@playwright/test';
import type { Page } from '@playwright/test';
import { createRequire } from 'node:module';
import { serveProject } from '../player/test-project.ts';
import type { TestProject } from '../player/test-project.ts';

/**
 * The script is put into the page by its path, so it is resolved here and not imported.
 */
const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

interface Axe {
  run(context: object): Promise<{ violations: { id: string; nodes: { html: string }[] }[] }>;
}

/** Serves the sample project with its designer, and as phones get it by the tag "DEV". */
export function serveDesigner(): Promise<TestProject> {
  return serveProject(undefined, undefined, { configDisplay: true, defaultProjectTag: 'DEV' });
}

export async function signIn(page: Page, project: TestProject): Promise<void> {
  await page.goto(project.web);
  await page.getByLabel('Username').fill('designer');
  await page.getByLabel('Mot de passe').fill('Drawing-1');
  await page.getByLabel('Mot de passe').press('Enter');
}

/**
 * Without a branch, the selection stays as the designer offers it. The name must be one of the
 * projects in the list.
 */
export async function launch(
  page: Page,
  project: TestProject,
  branch?: string,
  name = 'Maintenance rounds',
): Promise<void> {
  await signIn(page, project);
  await page.getByLabel('Sélectionner un projet').selectOption(name);
  if (branch) {
    await page.locator('#branch-selection').selectOption(branch);
  }
  await page.getByRole('button', { name: 'Lancer' }).click();
  await waitForProject(page);
}

/** The sample fills its database first. */
export async function waitForProject(page: Page): Promise<void> {
  await expect(page.getByRole('tab', { name: 'Modifier une page' })).toBeEnabled({
    timeout: 30_000,
  });
}

/** Shows a page of the project in the simulator. */
export async function choosePage(page: Page, route: string): Promise<void> {
  await page.getByLabel('Page', { exact: true }).click();
  await page.getByRole('option', { name: route, exact: true }).click();
}

/** Pushes all that is waiting. */
export async function push(page: Page, description: string): Promise<void> {
  await page.getByRole('button', { name: 'commit(s) en attente' }).click();
  // Pushes everything that waits, so the count must be back at 0 at the end. A caller can go on
  // from there without waiting.
  await page.getByRole('button', { name: 'Tout sélectionner' }).click();
  await page.getByLabel('Fonctionnalité à enregistrer').fill(description);
  await page.getByRole('button', { name: 'Avec fusion' }).click();
  await expect(page.getByRole('button', { name: '0 commit(s) en attente' })).toBeVisible();
}

export async function expectAccessible(page: Page): Promise<void> {
  await page.addScriptTag({ path: axe });
  const faults = await page.evaluate(async () => {
    // A dialog that still appears has pale colours.
    const appearing = document
      .getAnimations()
      .filter(({ effect }) => Number(effect?.getComputedTiming().endTime) < Infinity);
    // A cancelled animation rejects its promise; that must not stop the check.
    await Promise.allSettled(appearing.map(({ finished }) => finished));
    // The simulator shows the application of the project, which is not part of the designer.
    const { violations } = await (globalThis as unknown as { axe: Axe }).axe.run({
      exclude: ['#app-emulator'],
    });
    return violations.map(({ id, nodes }) => `${id}: ${nodes.map(({ html }) => html).join(' ')}`);
  });
  // A soft check marks the test as failed but lets it run on, so later faults are reported too.
  expect.soft(faults).toEqual([]);
}
