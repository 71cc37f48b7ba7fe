/*
 * Builds pages in the designer with mouse and keyboard, as a person would, and checks them in the
 * emulator and, in the first test, at the phone address. No state is shared: each test serves a
 * project and closes it at its end. What is dropped or clicked in the palette becomes the selected
 * element, and the field calls that follow fill in its settings, so moving those lines would edit
 * another element. The later tests cover refused input, undo, the SQL of a list, a drawer, and a
 * save that is followed at once by a change of page.
 */
import { expect, test } from '@playwright/test';
import type { Locator, Page } from '@playwright/test';
import { page as pageOf, piece, serveProject } from '../player/test-project.ts';
import {
  choosePage,
  expectAccessible,
  launch,
  push,
  serveDesigner,
  waitForProject,
} from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
// The first test alone goes from an empty page to a list filled on the phone, with a wait of up to
// 30 seconds for the exchange in between.
test.setTimeout(150_000);

/** Drags as a hand does: the page looks at the way, too. What is dropped is then in hand. */
async function drag(
  page: Page,
  from: Locator,
  to: Locator,
  heading: string,
  down = 8,
): Promise<void> {
  // Raw mouse moves do not scroll as click does, so the source has to be in view before its box is
  // measured.
  await from.scrollIntoViewIfNeeded();
  const [start, end] = [await from.boundingBox(), await to.boundingBox()];
  // boundingBox gives null for an element that is not visible. Stopping here gives a clearer
  // failure than a drag from nowhere.
  if (!start || !end) {
    throw new Error('nothing to drag');
  }
  await page.mouse.move(start.x + 10, start.y + 10);
  await page.mouse.down();
  // The drop point lies 40 pixels to the right of the target's top left corner and `down` pixels
  // below it. The default of 8 stays close to the top edge, while calls with 60, 140 or 500 aim
  // further down, past what is already there. The steps send moves on the way instead of one jump.
  await page.mouse.move(end.x + 40, end.y + down, { steps: 8 });
  // The first move onto an element only enters it.
  await page.mouse.move(end.x + 42, end.y + down + 1, { steps: 2 });
  // The line shows that the target would take the element. It is awaited with the button still
  // down, since a release before that might drop nothing.
  await expect(page.locator('.drop-line')).toBeVisible();
  await page.mouse.up();
  // The heading names the kind of the selected element, so the settings that are now open belong
  // to what was just dropped.
  await expect(page.getByRole('heading', { name: heading, exact: true })).toBeVisible();
  await expect(page.locator('.picked')).toBeVisible();
}

test('a page with a form and a list is built by hand, and works on a phone', async ({ page }) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  const application = page.locator('#app-emulator');
  // Without the exact name, 'Label' would also match 'Input with separate label', and a locator
  // that finds two buttons fails on click.
  const kind = (name: string) =>
    page.locator('.palette').getByRole('button', { name, exact: true });
  // The same label can occur more than once in the form, so the first one is taken.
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

  await drag(page, kind('Simple Form'), application, 'Form');
  const form = application.locator('app-element').first();
  // The name is drawn by CSS in ::before, which is not part of the element's text, so it is read
  // from the computed style. The content comes back with its quotes, hence the quote in the
  // pattern.
  const nameAbove = form.evaluate((element) => getComputedStyle(element, '::before').content);
  expect(await nameAbove).toMatch(/^"FORM Form-/);
  await drag(page, kind('Input with separate label'), form, 'LabelAndTextQuestion');
  await field('label').fill('Order');
  // The key 'work' comes back below, where the label in the list reads pageData.document.work.
  await field('Clé de la Question (key)').fill('work');
  await save();

  await drag(page, kind('Dropdown'), form, 'DropdownQuestion', 60);
  await field('label').fill('For');
  await field('Clé de la Question (key)').fill('customer');
  // The choices come from the customer table and show its name column; on the phone 'Hôtel du
  // Port' is one of them.
  await page.getByRole('button', { name: 'Ajouter databaseOptions' }).click();
  await field('database').fill('customer');
  await field('labelField').fill('name');
  await save();

  await drag(page, kind('Submit button'), form, 'Submit Button', 140);
  await field('Texte du bouton').fill('Keep it');
  await page.getByLabel('Sélectionner une action').selectOption('SubmitForm');
  await page.getByRole('button', { name: "Ajouter l'action" }).click();
  // The form is stored in the visit table, the same one the list below reads. That is how an order
  // typed on the phone gets into the list.
  await field('type').selectOption('Enregistrement Base de données');
  await field('database').fill('visit');
  await expectAccessible(page);
  await save();

  // Below the form: a button takes elements, too.
  await drag(page, kind('Basic List'), application, 'List', 500);
  await field('database name').fill('visit');
  await save();
  // The label goes into the template of the list, not onto the page, so that it can show the
  // document of a row.
  await drag(page, kind('Label'), application.locator('.template'), 'Label');
  await field('Eval text').fill('pageData.document.work');
  await save();

  await choosePage(page, 'home');
  await expect(application.getByText("Today's round")).toBeVisible();
  // A click in the palette adds the element without a drag.
  await kind('Simple button').click();
  await field('Texte du bouton').fill('Orders');
  await page.getByLabel('Sélectionner une action').selectOption('Link');
  await page.getByRole('button', { name: "Ajouter l'action" }).click();
  await field('Route').fill('orders');
  await save();
  await push(page, 'Orders are taken on the phone');

  // The same tab leaves the designer here, so everything has to be saved and pushed before.
  await page.goto(project.phone);
  // The customers come with the first exchange.
  await expect(page.getByText('Last exchange')).toBeVisible({ timeout: 30_000 });
  await page.getByRole('button', { name: 'Orders' }).click();
  await page.getByLabel('Order').fill('Three filters');
  await page.getByLabel('For').selectOption('Hôtel du Port');
  await page.getByRole('button', { name: 'Keep it' }).click();
  // The list reads its table when the page opens.
  await page.reload();
  await page.getByRole('button', { name: 'Orders' }).click();
  await expect(page.getByText('Three filters')).toBeVisible();
  await project.close();
});

test('a page begins with a heading above its list, and says what it does not take', async ({
  page,
}) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  const application = page.locator('#app-emulator');
  const kind = (name: string) =>
    page.locator('.palette').getByRole('button', { name, exact: true });
  const field = (name: string) => page.locator('#display-element-form').getByLabel(name).first();

  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await page.getByText('Ajouter une page').click();
  // The listener has to be there before the click, and the click must not be awaited yet: a native
  // dialog blocks the page, so the click only ends after the dialog was accepted.
  const alert = page.waitForEvent('dialog');
  const adding = page.getByRole('button', { name: 'Ajouter', exact: true }).click();
  expect((await alert).message()).toBe('Nom de page vide');
  await (await alert).accept();
  await adding;
  await page.getByLabel('nom page').fill('orders');
  await page.getByRole('button', { name: 'Ajouter', exact: true }).click();
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue('orders');

  await kind('Basic List').click();
  await expect(page.getByRole('heading', { name: 'List', exact: true })).toBeVisible();
  const list = application.locator('app-element').first();
  // Dropped 8 pixels below the top edge of the list, the label lands before it and not inside, and
  // so becomes the first element of the page.
  await drag(page, kind('Label'), list, 'Label');
  await expect(application.locator('app-element').first()).toHaveAttribute('data-name', /^LABEL/);
  // A question outside a form is refused with a message. The drag helper waits for an element to
  // be dropped and selected, so the plain dragTo is used here.
  await kind('Dropdown').dragTo(application, { targetPosition: { x: 60, y: 500 } });
  await expect(page.getByText('Une question va dans un formulaire')).toBeVisible();

  // Who chose to look at the page goes on looking at it, whatever is launched.
  const isEdited = page.locator('.sim-bar').getByRole('switch', { name: 'Config' });
  await isEdited.click();
  await page.getByRole('tab', { name: 'Connexion' }).click();
  await page.getByRole('button', { name: 'Lancer' }).click();
  await waitForProject(page);
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await expect(kind('Label')).toBeVisible();
  await expect(isEdited).not.toBeChecked();
  await isEdited.click();
  await choosePage(page, 'orders');
  // The first page has labels, too.
  await expect(application.locator('[data-name^="LABEL"]')).toHaveCount(1);
  await application.locator('[data-name^="LABEL"]').click({ position: { x: 5, y: 20 } });

  await field('Texte').fill('');
  // Typed key by key, so that undo has single steps to go back; fill would set the whole text at
  // once.
  await field('Texte').pressSequentially('Orders of today');
  await page.keyboard.press('Control+z');
  // The y is optional in the pattern, so 'Orders of toda' fails as well: undo has to take back
  // more than the last letter.
  await expect(field('Texte')).not.toHaveValue(/today?/);

  await application.locator('[data-name^="LIST"]').click({ position: { x: 5, y: 5 } });
  await field('database name').fill('nowhere');
  await page.getByRole('button', { name: 'SQL Query' }).click();
  await expect(page.getByText('table nowhere is not defined in databasManager')).toBeVisible();
  await field('database name').fill('visit');
  await page.getByRole('button', { name: 'SQL Query' }).click();
  const statement = page.getByRole('alertdialog', { name: 'SQL Query' });
  // The s flag lets the dots run across line breaks, as the statement may stretch over several
  // lines.
  await expect(statement).toContainText(/LEFT JOIN customer .* WHERE visit.xxx_deleted = 0/s);
  await statement.getByRole('button', { name: 'OK' }).click();
  await project.close();
});

test('a drawer is edited on its own page', async ({ page }) => {
  const project = await serveDesigner();
  await launch(page, project, 'dev');
  const application = page.locator('#app-emulator');
  await application.getByText('Menu', { exact: true }).click();
  // The right click selects the button inside the open drawer. The designer then moves to 'menu',
  // the page the drawer belongs to, and the dialog is gone from the emulator.
  await application.getByRole('dialog').getByText('How it works').click({ button: 'right' });
  await expect(page.getByRole('heading', { name: 'Button', exact: true })).toBeVisible();
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue('menu');
  await expect(application.getByRole('dialog')).toHaveCount(0);
  await project.close();
});

test('whoever saves and opens another page at once works on that one', async ({ page }) => {
  const pages = ['one', 'two'].map((name) =>
    pageOf(name, [piece('Label', { text: `On ${name}` })]),
  );
  // Two pages with one label each are enough here, so a project of its own is served instead of
  // the sample.
  const small = await serveProject(pages, {}, { configDisplay: true });
  await launch(page, small);
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  // Page 'two' is visited and left again, so that both have been open before the edit on 'one'.
  await choosePage(page, 'two');
  await choosePage(page, 'one');
  const application = page.locator('#app-emulator');
  await application.getByText('On one').click({ button: 'right' });
  await page.getByLabel('Texte', { exact: true }).fill('Changed');
  // No hand is that quick, but a machine may be that slow.
  await page.evaluate(() => {
    // The buttons are collected before the first click, and both clicks run in one synchronous
    // loop, so nothing the save waits for can finish in between. A button that is not found is
    // skipped, and the checks below would then fail.
    const buttons = [...document.querySelectorAll('button')];
    for (const name of ['Enregistrer', 'two']) {
      buttons.find(({ textContent }) => textContent.trim() === name)?.click();
    }
  });
  // The save still has to count as one commit, but when it ends it must not pull the designer back
  // to 'one'.
  await expect(application.getByText('On two')).toBeVisible();
  await expect(page.getByRole('button', { name: '1 commit(s) en attente' })).toBeVisible();
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue('two');
  await small.close();
});
