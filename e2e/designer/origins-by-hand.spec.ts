/*
 * Drives the designer in a browser to check how an element inherits its settings from another one
 * that was offered as an origin. Each test serves and launches a project, builds a page with an
 * origin and a page with a follower, and then looks at which values follow and which stay. The
 * helpers act on whatever element is selected at that moment, so their order counts: make an
 * element, then offer it or take an origin, and save before the work moves on.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { choosePage, launch, serveDesigner, waitForProject } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
// Every test here builds two pages through the interface, which takes more than Playwright's usual
// 30 seconds allows for.
test.setTimeout(120_000);

const application = (page: Page) => page.locator('#app-emulator');
/**
 * The label has to match as a whole, because getByLabel otherwise accepts any label that contains
 * the name.
 */
const field = (page: Page, name: string) =>
  page.locator('#display-element-form').getByLabel(name, { exact: true });

/**
 * Waits until the emulator holds the heading of the new route, so that a following click cannot
 * land on the page shown before. toBeAttached asks only that the heading is in the DOM, not that
 * it can be seen.
 */
async function openPage(page: Page, route: string): Promise<void> {
  await choosePage(page, route);
  await expect(application(page).getByRole('heading', { name: route })).toBeAttached();
}

/** Makes a page with one element, whose general settings are then open. */
async function makeElement(page: Page, route: string, kind: string): Promise<void> {
  await page.getByText('Ajouter une page').click();
  await page.getByLabel('nom page').fill(route);
  await page.getByLabel('nom page').press('Enter');
  // The picker shows the new route once the page is open. Without this wait the element could go
  // to the page that was open before.
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue(route);
  await page.locator('.palette').getByRole('button', { name: kind }).click();
  await page.getByText('Informations générales et héritage').click();
}

/**
 * Leaves the button selected and unsaved, ready for offerAs or takeOrigin.
 */
async function makeButton(page: Page, route: string, text: string): Promise<void> {
  await makeElement(page, route, 'Simple button');
  await field(page, 'Texte du bouton').fill(text);
}

/**
 * Saves by itself, so the origin is stored before a follower is made. takeOrigin does not save,
 * which leaves room for changes in between.
 */
async function offerAs(page: Page, name: string): Promise<void> {
  await page.getByLabel('Définir cet élément comme origine potentielle').check();
  await page.getByLabel("Nom d'élement pour héritage").fill(name);
  await save(page);
}

async function takeOrigin(page: Page, name: string): Promise<void> {
  await page.getByLabel("Hériter de l'origine").selectOption(name);
  // Taking an origin has to be confirmed before the form can be used again.
  await page.getByRole('alertdialog').getByRole('button', { name: 'OK' }).click();
}

async function save(page: Page): Promise<void> {
  const button = page.getByRole('button', { name: 'Enregistrer', exact: true });
  await button.click();
  // The button is disabled when nothing is left to save, so this is the sign that the next step
  // may leave the page.
  await expect(button).toBeDisabled();
}

test('a button follows another one in its text, until that is deleted', async ({ page }) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await makeButton(page, 'origin', 'Send');
  await offerAs(page, 'Main button');

  await makeButton(page, 'follower', 'Own');
  await takeOrigin(page, 'Main button');
  // This one setting is cut loose before saving, while the text goes on following the origin.
  await page.getByLabel("Suit l'origine : textWrap").uncheck();
  await save(page);

  await openPage(page, 'origin');
  // Each of the two pages holds a single element and locators are evaluated at each use, so this
  // one finds the origin or the follower, whichever page is open.
  const button = application(page).locator('app-element');
  await button.click();
  await expect(page.locator('.picked')).toHaveClass(/is-origin/);
  await field(page, 'Texte du bouton').fill('Send now');
  await field(page, 'textWrap').selectOption('Oui');
  await save(page);
  await openPage(page, 'follower');
  await button.click();
  // The origin went from 'Send' to 'Send now' and the follower took that over. Its textWrap stays
  // 'Non' although the origin now has 'Oui', because the box was unchecked.
  await expect(field(page, 'Texte du bouton')).toHaveValue('Send now');
  await expect(field(page, 'textWrap')).toHaveValue('Non');

  await openPage(page, 'origin');
  await button.click();
  await page.getByRole('button', { name: 'Supprimer élément' }).click();
  const agreement = page.getByRole('alertdialog').getByRole('button', { name: 'Supprimer' });
  // The confirming button has to get the focus by itself, so that Enter alone is enough.
  await expect(agreement).toBeFocused();
  await agreement.press('Enter');
  // An origin that has followers brings up a further question; this answer disconnects them all
  // instead of leaving them tied to a deleted element.
  await page.getByRole('button', { name: 'Déconnecter toutes les cibles' }).click();
  await expect(button).toHaveCount(0);

  await page.reload();
  await page.getByRole('button', { name: 'Charger projet en cours' }).click();
  await waitForProject(page);
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  // After the reload the designer opens again on the page that was edited last.
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue('origin');
  await openPage(page, 'follower');
  await button.click({ button: 'right' });
  await field(page, 'Texte du bouton').fill('Alone');
  await save(page);
  await expect(button).toHaveText('Alone');
  await project.close();
});

test('what was typed over an origin stays, and all else follows it, saved or not', async ({
  page,
}) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await makeElement(page, 'origin', 'Basic List');
  await field(page, 'database name').fill('visit');
  await offerAs(page, 'Main list');
  await makeElement(page, 'follower', 'Basic List');
  await takeOrigin(page, 'Main list');
  // Typing over an inherited value makes it the follower's own, so 'customer' has to outlive later
  // changes of the origin.
  await field(page, 'database name').fill('customer');
  await save(page);

  const list = application(page).locator('[data-name^="LIST"]');
  const select = async (route: string) => {
    await openPage(page, route);
    // The click goes near the left edge, because the default is the centre, where something inside
    // the list could take it.
    await list.click({ position: { x: 5, y: 20 } });
  };
  // Changes and saves the origin, then opens the follower and expects the new height there. It
  // ends with the follower selected, which the lines after each call rely on.
  const resizeOrigin = async (height: string) => {
    await select('origin');
    await field(page, 'height').fill(height);
    await save(page);
    await select('follower');
    await expect(field(page, 'height')).toHaveValue(height);
  };
  await resizeOrigin('300');
  await expect(field(page, 'database name')).toHaveValue('customer');
  // 'site' is typed but not saved when resizeOrigin leaves for the origin. Back on the follower,
  // it must still be there next to the new height of 200.
  await field(page, 'database name').fill('site');
  await resizeOrigin('200');
  await save(page);
  await expect(field(page, 'height')).toHaveValue('200');
  await expect(field(page, 'database name')).toHaveValue('site');
  await project.close();
});

test('whether an action is active follows its origin by one box', async ({ page }) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await makeButton(page, 'origin', 'Send');
  await page.getByLabel('Sélectionner une action').selectOption('Link');
  await page.getByRole('button', { name: "Ajouter l'action" }).click();
  // These two fields follow the origin together, under the single box named activation.
  const isActive = field(page, 'Activé ?');
  const condition = field(page, 'Eval activation');
  await isActive.uncheck();
  await condition.fill('pageData.isReady');
  await offerAs(page, 'Main button');

  await makeButton(page, 'follower', 'Own');
  await takeOrigin(page, 'Main button');
  await page.getByRole('button', { name: /^Link/ }).click();
  await expect(condition).toBeDisabled();
  // Once the box is unchecked the follower has values of its own and starts as active, although
  // the origin is not. It then gets 'false' as its condition. Checking the box again drops that
  // and brings back the origin's 'pageData.isReady', in a field that is disabled once more.
  await page.getByLabel("Suit l'origine : activation").uncheck();
  await expect(isActive).toBeChecked();
  await isActive.uncheck();
  await condition.fill('false');
  await page.getByLabel("Suit l'origine : activation").check();
  await expect(isActive).not.toBeChecked();
  await expect(condition).toHaveValue('pageData.isReady');
  await expect(condition).toBeDisabled();
  await project.close();
});
