/*
 * Opens a second project from inside a running one, by a typed code or from a list, and checks
 * what is kept of its data, its user and its place. Each test serves a first project with a picker
 * and a sibling folder, parts, which is copied from it and then rewritten. Restarts go to the
 * start address again in the same browser context, so stored state carries over between the steps.
 * Further changes to parts, as askForUsers makes them, must follow serve and come before the code
 * is typed.
 */
import { devices, expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { cp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import {
  button,
  link,
  listVisits,
  page as pageOf,
  piece,
  serveProject,
  visits,
} from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

// While the browser keeps the application for later, it holds its requests up.
test.use({ ...devices['Pixel 7'], locale: 'en-US', serviceWorkers: 'block' });

let project: TestProject;

test.afterEach(() => project.close());

const withoutDatabase = { actionList: piece('ActionList', { actions: [] }) };
const visitList = listVisits('pageData.document.place');

/** Serves a page with the element that opens projects, and a second project, which has no database. */
async function serve(
  kind: string,
  settings: object = withoutDatabase,
  ...elements: Piece[]
): Promise<void> {
  const picker = piece(kind, { currentProjectLoadingAvailable: true });
  // The picker stands first on the page, which lets the type helper take the first textbox even
  // when a test adds a form with a field of its own.
  project = await serveProject([pageOf('home', [picker, visitList, ...elements])], settings);
  const folder = join(project.folder, '../parts');
  await cp(project.folder, folder, { recursive: true });
  const global = JSON.parse(await readFile(join(folder, 'global-config.json'), 'utf8')) as Piece;
  // The copy brings the settings of the first project along, so the empty action list has to
  // replace the one that may open a database there.
  Object.assign(global.object, withoutDatabase);
  await writeFile(join(folder, 'global-config.json'), JSON.stringify(global));
  const label = piece('Label', { text: 'Parts are here' });
  const home = pageOf('home', [label, link('Order', 'order'), visitList]);
  const question = piece('TimePickerQuestion', { key: 'hour', label: 'Delivered at' });
  const order = pageOf('order', [piece('Form', { elements: [question] })]);
  await writeFile(join(folder, 'pages/home.json'), JSON.stringify(home));
  await writeFile(join(folder, 'pages/order.json'), JSON.stringify(order));
  const file = JSON.parse(await readFile(join(folder, 'project.json'), 'utf8')) as object;
  await writeFile(
    join(folder, 'project.json'),
    JSON.stringify({ ...file, name: 'Parts', pages: ['home', 'order'] }),
  );
}

async function type(page: Page, code: string): Promise<void> {
  await page.getByRole('textbox').first().fill(code);
  await page.getByRole('textbox').first().press('Enter');
}

test('a project without a database leaves that of the last one to other tabs', async ({ page }) => {
  await serve('ConfigManagerMulti', visits);
  await page.goto(project.web);
  await expect(page.getByText('Bakery')).toBeVisible();
  await type(page, 'parts');
  await expect(page.getByText('Parts are here')).toBeVisible();
  await expect(page.getByText('These entries could not be read')).toBeVisible();
  await expect(page.getByText('Bakery')).toHaveCount(0);
  // A tab of the same context shares its storage, so Bakery shows here only if opening parts left
  // the first project's database in place.
  const otherTab = await page.context().newPage();
  await otherTab.goto(project.web);
  await expect(otherTab.getByText('Bakery')).toBeVisible();
});

test('a picker in a browser goes on with the last application', async ({ page }) => {
  await serve('ConfigManagerMulti');
  await page.goto(project.web);
  await type(page, 'parts');
  await expect(page.getByText('Parts are here')).toBeVisible();
  // The next start learns the last project from this saved state, so the page is left once parts
  // stands in it.
  await expect
    .poll(() => page.evaluate('localStorage.localStorageState'))
    .toContain('"projectCode":"parts"');
  await page.goto(project.web);
  await page.getByText('Go on with the last application').click();
  await expect(page.getByText('Parts are here')).toBeVisible();
});

/** Has the second project ask at each start who is there, and keep a note in memory. */
async function askForUsers(): Promise<void> {
  const folder = join(project.folder, '../parts');
  const store = (key: string, evalValue: string) =>
    piece('AddStoreData', { key, evalValue, saveInStorage: false });
  // The names carry quotes of their own because the player evaluates these values as expressions.
  // By queue order the database is opened for the user before the link leads to home.
  const signIn = (name: string) =>
    button(
      name,
      store('user', `'${name}'`),
      piece('ManageDatabase', { username: `'${name}'`, queueOrder: 1 }),
      piece('Link', { route: 'home', queueOrder: 2 }),
    );
  // A missing note is joined to the text as it is, so a user without one reads "Note: undefined".
  // That is how the test tells Bob's store from Ann's.
  const note =
    "accessStoreService.getData('note').pipe(rxjsOperators.map((note) => 'Note: ' + note))";
  const pages = {
    home: pageOf(
      'home',
      [piece('Label', { evalText: note }), button('Note', store('note', "'Oven'"))],
      {
        loginProtected: true,
      },
    ),
    order: pageOf('order', [signIn('Ann'), signIn('Bob')]),
  };
  for (const [route, content] of Object.entries(pages)) {
    await writeFile(join(folder, `pages/${route}.json`), JSON.stringify(content));
  }
  const file = join(folder, 'global-config.json');
  const global = JSON.parse(await readFile(file, 'utf8')) as Piece;
  // The login test looks for a stored user, so home sends whoever has none to order, where the two
  // sign-in buttons are.
  Object.assign(global.object, {
    loginPage: 'order',
    useCustomLoginTest: true,
    loginTest: "accessStoreService.getData('user', 'static')",
  });
  await writeFile(file, JSON.stringify(global));
}

for (const build of ['web', 'phone'] as const) {
  test(`who goes on after a restart signs in first, and finds only his own, ${build}`, async ({
    page,
  }) => {
    await serve('ConfigManagerMulti');
    await askForUsers();
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    const restart = async () => {
      // The state is saved when the page rests, or is left.
      await page.goto(project[build]);
      await press('Go on with the last application');
    };
    await page.goto(project[build]);
    await type(page, 'parts');
    await press('Ann');
    await press('Note');
    await expect(page.getByText('Note: Oven')).toBeVisible();
    await page.goBack();
    await expect(page.getByRole('button', { name: 'Ann' })).toBeVisible();
    await press('Ann');
    await expect(page.getByText('Note: Oven')).toBeVisible();

    // The note was stored with saveInStorage false, yet Ann finds it again after a restart. Bob
    // signs in after the same kind of restart and must not get it.
    await restart();
    await press('Ann');
    await expect(page.getByText('Note: Oven')).toBeVisible();
    await restart();
    await press('Bob');
    await expect(page.getByText('Note: undefined')).toBeVisible();
  });

  test(`a picker leaves nothing behind that was typed beside it, ${build}`, async ({ page }) => {
    const place = page.getByRole('textbox', { name: 'Place' });
    const add = piece('SubmitButton', {
      text: 'Add',
      order: 1,
      actionList: piece('ActionList', {
        actions: [piece('SubmitForm', { type: 'storeDB', database: 'visit' })],
      }),
    });
    const question = piece('LabelAndTextQuestion', { key: 'place', label: 'Place' });
    const form = piece('Form', { elements: [question, add] });
    const database = piece('ActionList', {
      actions: [piece('ManageDatabase', { username: '"worker"' })],
    });
    // The action list comes after the spread, so it replaces one that visits may bring.
    await serve('ConfigManagerMulti', { ...visits, actionList: database }, form);
    await page.goto(project[build]);
    await place.fill('Bakery');
    await type(page, 'parts');
    // The unsaved entry holds the picker up, and Stay keeps the page with its text. Once Add has
    // stored the entry, the same code opens the project without a question.
    await page.getByRole('button', { name: 'Stay' }).click();
    await expect(place).toHaveValue('Bakery');
    await page.getByRole('button', { name: 'Add' }).click();
    await type(page, 'parts');
    await expect(page.getByText('Parts are here')).toBeVisible();
    await page.goto(project[build]);
    await expect(page.getByText('Bakery')).toBeVisible();
  });

  test(`a picker opens the project of a code, and offers it again, ${build}`, async ({ page }) => {
    const list = page.getByRole('combobox');
    // In the web build the list opens with a press, while the phone build shows it at once, so the
    // shared steps go through this helper.
    const openList = async (): Promise<void> => {
      if (build === 'web') {
        await page.getByText('Open an application').click();
      }
    };
    await serve('ConfigManagerMulti');
    await page.goto(project[build]);
    await type(page, 'nobody');
    await expect(page.getByText('Project not valid or internet connection issue')).toBeVisible();
    await openList();
    // A code that opened nothing must not be offered as a known project.
    await expect(page.getByText('nobody')).toHaveCount(0);

    await page.goto(project[build]);
    await type(page, 'parts');
    await expect(page.getByText('Parts are here')).toBeVisible();

    await page.goto(project[build]);
    await openList();
    await list.selectOption('Parts');
    await page.getByText('Start').click();
    await expect(page.getByText('Parts are here')).toBeVisible();

    // All that the project needs came behind its first page.
    await page.waitForLoadState('networkidle');
    // From here nothing can be fetched, so both the order page and what its time question needs
    // must be on the device by now.
    await page.context().setOffline(true);
    await page.getByText('Order').click();
    await expect(page.getByText('Delivered at')).toBeVisible();
  });

  test(`a loader opens its project from then on, without the server too, ${build}`, async ({
    page,
  }) => {
    await serve('ConfigManagerSingle');
    await page.goto(project[build]);
    await type(page, 'nobody');
    await expect(page.getByText('Code not valid or internet connection issue')).toBeVisible();
    // The failed code leaves the loader usable, so the next one is typed into the same page.
    await type(page, 'parts');
    await expect(page.getByText('Parts are here')).toBeVisible();

    await page.goto(project[build]);
    await expect(page.getByText('Parts are here')).toBeVisible();
    // Just the requests to the peers fail, while the application still loads from its own address.
    // What the loader kept of the project is then what opens.
    await page.route(`${project.peers}/**`, (route) => route.abort());
    await page.goto(project[build]);
    await expect(page.getByText('Parts are here')).toBeVisible();
  });
}
