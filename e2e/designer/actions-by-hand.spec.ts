/*
 * Builds pages in the designer as a person would by hand, then uses them in the simulator to see
 * that their actions run. Three of the tests launch the sample project, let makePage and makeForm
 * create a page with questions, a button and a list of actions, and get back one locator for each
 * action. They fill in those actions further, and where the result matters they save with tryOut
 * and press the button. The last test starts from a small project of its own, whose button has no
 * actions yet.
 */
import { expect, test } from '@playwright/test';
import type { Locator, Page } from '@playwright/test';
import { page as pageOf, piece, serveProject } from '../player/test-project.ts';
import type { TestProject } from '../player/test-project.ts';
import { choosePage, expectAccessible, launch, push, serveDesigner } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

let project: TestProject;
// Each test changes the project it works on, so each one gets a fresh one, closed again
// afterwards.
test.beforeEach(async () => {
  project = await serveDesigner();
});
test.afterEach(() => project.close());

const application = (page: Page) => page.locator('#app-emulator');

/**
 * Fills fields by their exact label, in the order of the object. Where a label occurs several
 * times, as in a list of added rows, the last one is taken, so a row must be filled before the
 * next is added.
 */
async function fill(place: Locator, values: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(values)) {
    await place.getByLabel(label, { exact: true }).last().fill(value);
  }
}

async function choose(place: Locator, label: string, choice: string): Promise<void> {
  await place.getByLabel(label, { exact: true }).last().selectOption(choice);
}

/**
 * Needs a launched project. It does not wait for the new page to be shown; makeForm does that.
 */
async function makePage(page: Page, route: string): Promise<void> {
  await page.getByRole('tab', { name: 'Modifier une page' }).click();
  await page.getByText('Ajouter une page').click();
  await page.getByLabel('nom page').fill(route);
  await page.getByRole('button', { name: 'Ajouter', exact: true }).click();
}

/** Makes a form with questions and a button, and answers the forms of the actions in it. */
async function makeForm(
  page: Page,
  questions: Record<string, string>,
  text: string,
  actions: string[],
): Promise<Locator[]> {
  const form = page.locator('#display-element-form');
  const add = (kind: string) =>
    page.locator('.palette').getByRole('button', { name: kind, exact: true }).click();
  // The elements are meant for the new page, so nothing is added before the designer shows it as
  // the current one.
  await expect(page.getByLabel('Page', { exact: true })).toHaveValue('by hand');
  await add('Simple Form');
  for (const [key, label] of Object.entries(questions)) {
    await add('Input with separate label');
    await fill(form, { label, 'Clé de la Question (key)': key });
    // Enter saves the question. Seeing its label in the simulator proves that it has arrived
    // before the next element is added.
    await form.getByLabel('label', { exact: true }).press('Enter');
    await expect(application(page).getByLabel(label)).toBeVisible();
  }
  await add('Submit button');
  await fill(form, { 'Texte du bouton': text });
  // Adds the actions one by one and numbers them from 0, so four actions get the orders 0, 1, 2
  // and 3. The fill reaches the newest action because its queueOrder field is the last one in the
  // form.
  for (const [order, action] of actions.entries()) {
    await choose(form, 'Sélectionner une action', action);
    await form.getByRole('button', { name: "Ajouter l'action" }).click();
    await fill(form, { queueOrder: `${order}` });
  }
  // An action is found by the button that bears its name, not by its position, so the locators
  // stay right when the list is sorted anew. This needs each action name to occur once in the
  // form.
  return actions.map((action) =>
    form
      .locator('article')
      .filter({ has: page.getByRole('button', { name: action, exact: true }) }),
  );
}

/** Saves what is in hand, and leaves the mode in which a press selects. */
async function tryOut(page: Page): Promise<void> {
  // As long as "Config" is on, a press in the simulator selects an element instead of working the
  // application.
  await page.getByRole('button', { name: 'Enregistrer', exact: true }).click();
  await page.getByRole('switch', { name: 'Config' }).uncheck();
}

test('a sign-in is made whose actions depend on each other, and works offline too', async ({
  page,
  context,
}) => {
  await launch(page, project, 'dev', 'Parts orders');
  await makePage(page, 'by hand');
  // Nobody is signed in yet.
  await expect(page.getByText('La page « by hand » est protégée')).toBeVisible();
  // The page is protected and there is no user, so the simulator has to be told to open it all the
  // same.
  await page.getByRole('button', { name: "L'ouvrir sans contrôle" }).click();
  const [keep, check, refuse, open] = await makeForm(
    page,
    { email: 'Name', password: 'Secret' },
    'Enter',
    ['SubmitForm', 'CheckCondition', 'DisplayToast', 'Link'],
  );
  await choose(keep, 'type', 'Enregistrement dans le store');
  // The name is kept plain and the password crypted. The check below has to read each in the same
  // way, with getData and getCryptedData.
  for (const [key, crypted] of Object.entries({ email: 'Non', password: 'Oui' })) {
    await keep.getByRole('button', { name: 'Ajouter un Champ' }).click();
    await fill(keep, { 'Field in store': key, 'Field in form': key });
    await choose(keep, 'crypted', crypted);
  }
  await choose(check, 'type', 'Utilisateur authentifié (cognito)');
  await fill(check, {
    "Username de l'utilisateur *": "accessStoreService.getData('email', 'static')",
    "Mot de passe de l'utilisateur *": "accessStoreService.getCryptedData('password')",
  });
  // Nothing is saved yet, but the actions have their ids.
  const id = await check.locator('header .mono').innerText();
  // Both actions get a condition on the id of the check: the toast runs when it ends in "error",
  // the link when it ends in "success". Their orders 2 and 3 both become 4, still behind the check
  // at 1.
  for (const [action, result] of [[refuse, 'error'] as const, [open, 'success'] as const]) {
    // The row stays where it is, or the press would miss.
    await fill(action, { queueOrder: '4' });
    await action.getByRole('button', { name: 'add executionConditions' }).click();
    await choose(action, 'Résultat', result);
    await fill(action, { id });
  }
  await fill(refuse, { text: 'Who are you?' });
  await fill(open, { Route: 'password' });
  await expectAccessible(page);
  await tryOut(page);

  // Both fields are filled each time, so an attempt does not depend on what an earlier one left in
  // the form.
  const enter = async (password: string) => {
    await application(page).getByLabel('Name').fill('lea@atelier-nord.example');
    await application(page).getByLabel('Secret').fill(password);
    await application(page).getByRole('button', { name: 'Enter' }).click();
  };
  // A refused password shows the toast and stays on the page. The accepted one follows the link to
  // the page "password", where "New password" is asked.
  await enter('Wrong-1');
  await expect(page.getByText('Who are you?')).toBeVisible();
  await expect(application(page).getByLabel('Secret')).toBeVisible();
  await enter('Workshop-1');
  await expect(application(page).getByLabel('New password')).toBeVisible();

  // The page is chosen while there is still a network. The same name and password were accepted
  // online just before; now they must be accepted without it.
  await choosePage(page, 'by hand');
  await context.setOffline(true);
  await enter('Workshop-1');
  await expect(application(page).getByLabel('New password')).toBeVisible();
});

test('an action moves to its place when its order is left, and the typing goes on', async ({
  page,
}) => {
  await launch(page, project);
  await makePage(page, 'by hand');
  // The toast starts with order 0 and the link with 1.
  const [toast, link] = await makeForm(page, { work: 'Order' }, 'Send', ['DisplayToast', 'Link']);
  const titles = page.locator('#display-element-form article .fold');
  await expect(titles).toHaveText([/DisplayToast/, /Link/]);

  // The field still has the focus, so the 5 is typed but the list is not sorted yet. Tab leaves
  // the field, and the link with 1 comes before the toast with 5.
  await fill(toast, { queueOrder: '5' });
  await expect(titles).toHaveText([/DisplayToast/, /Link/]);
  await page.keyboard.press('Tab');
  await expect(titles).toHaveText([/Link/, /DisplayToast/]);
  // The moved row must keep the focus within it, or somebody typing would have to look for his
  // place again.
  await expect(toast.locator(':focus')).toBeVisible();

  // The press that leaves the field still meets what it aims at.
  await fill(toast, { queueOrder: '0' });
  // This press also takes the focus from the order field, which sends the toast back before the
  // link (0 before 1). The link must fold nevertheless, although the rows change places under the
  // press.
  await link.locator('.fold').click();
  await expect(link.locator('.fold')).toHaveAttribute('aria-expanded', 'false');
  await expect(titles).toHaveText([/DisplayToast/, /Link/]);
});

test('a form is sent with an added field, and a value is kept that a filter finds', async ({
  page,
}) => {
  await launch(page, project);
  await makePage(page, 'by hand');
  const [submit, keep, synchronise] = await makeForm(page, { work: 'Order' }, 'Send', [
    'SubmitForm',
    'AddStoreData',
    'Synchronization',
  ]);
  await choose(submit, 'type', 'Enregistrement Base de données');
  await submit.getByRole('button', { name: 'Ajouter un ManageData' }).click();
  // Adds a field to the document of the form that no question asks for.
  await fill(submit, { database: 'visit', evalKey: 'document.remark', value: 'Ring twice' });
  // The filter looks for the customer named "Boulangerie Petit" and keeps the city of that row
  // under the key "town".
  await keep.getByRole('button', { name: 'Ajouter un filtre' }).click();
  await fill(keep, {
    'key in storage': 'town',
    'table (if data from table)': 'customer',
    'field (if data from table)': 'city',
    key: 'name',
    value: 'Boulangerie Petit',
  });
  for (const table of ['customer', 'visit']) {
    await choose(synchronise, 'Table à ajouter', table);
    await synchronise.getByRole('button', { name: 'Ajouter la table' }).click();
    await fill(synchronise, {
      pullSuffix: `${table}/documents`,
      postSuffix: table,
      putSuffix: `${table}/`,
    });
  }
  await tryOut(page);
  await application(page).getByLabel('Order').fill('Three filters');
  await application(page).getByRole('button', { name: 'Send' }).click();

  // The exchange runs after the press, so the back end is asked until the document is there. The
  // pattern admits no closing brace between the two values, so both must be in the same document.
  await expect
    .poll(async () =>
      (await fetch(`${project.peers}/back-end/maintenance01/visit/documents`)).text(),
    )
    .toMatch(/"work":"Three filters"[^}]*"remark":"Ring twice"/);
  // The key carries the project code in front, and the value is kept as JSON, hence the quotes
  // within the string.
  await expect
    .poll(() => page.evaluate(() => localStorage.getItem('maintenance01_town')))
    .toBe('"Lille"');
});

test('a button written without actions gets two, and tells when one of them waits for nobody', async ({
  page,
}) => {
  const small = await serveProject(
    [pageOf('home', [piece('Button', { text: 'Go' })])],
    {},
    { configDisplay: true },
  );
  await launch(page, small);
  await application(page).getByRole('button', { name: 'Go' }).click({ button: 'right' });
  const form = page.locator('#display-element-form');
  for (const action of ['ExecuteExpression', 'DisplayToast']) {
    await choose(form, 'Sélectionner une action', action);
    await form.getByRole('button', { name: "Ajouter l'action" }).click();
  }
  // These locators stand for the first and second place in the list, not for the actions
  // themselves. The toast therefore gets order 1 below, to remain second.
  const [first, toast] = await form.locator('article').all();
  await fill(first, { expression: '1' });
  await fill(toast, { text: 'Here I am', queueOrder: '1' });
  await toast.getByRole('button', { name: 'add executionConditions' }).click();
  // A new condition has no id yet, so it waits for an action that is not in the list.
  const warning = toast.getByText("Aucune action de cette liste n'a cet id");
  await expect(warning).toBeVisible();
  const id = await first.locator('header .mono').innerText();
  // The ids on offer are looked at once the field has the focus; that of the first action must be
  // among them.
  await toast.getByLabel('id', { exact: true }).focus();
  await expect(toast.locator(`datalist option[value="${id}"]`)).toBeAttached();
  await fill(toast, { id });
  await expect(warning).toBeHidden();
  await tryOut(page);
  await application(page).getByRole('button', { name: 'Go' }).click();
  await expect(page.getByText('Here I am')).toBeVisible();

  await application(page).getByRole('button', { name: 'Go' }).click({ button: 'right' });
  // Of the buttons whose name contains the id of the first action, the last is pressed. After
  // saving, the toast is reported as one that does not run, because its condition still names that
  // id.
  await form.getByRole('button', { name: id }).last().click();
  await page.getByRole('button', { name: 'Enregistrer', exact: true }).click();
  const notice = page.getByText(/Ne s'exécute pas, .* : DisplayToast-\w+ \(home\)/);
  await expect(notice).toBeVisible();
  await notice.click();
  // The notice must outlast the push, since pushing does not mend the condition.
  await push(page, 'Nothing before the toast');
  await expect(notice).toBeVisible();
  await small.close();
});
