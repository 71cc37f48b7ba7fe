/*
 * Drives the designer in a browser and checks what phones then show when texts, tags, redirections
 * and versions change. The usual path is to change a text in the simulator, push it under a
 * message, let a tag deliver that commit, and reload a phone page that was started for the tag.
 * The hooks serve a project before each test and close it afterwards; the tests and startPhone
 * share it through one variable. The phone runs in a browser context of its own, where some
 * requests and answers are altered on the way.
 */
import { expect, test } from '@playwright/test';
import type { Browser, Page } from '@playwright/test';
import type { TestProject } from '../player/test-project.ts';
import {
  choosePage,
  expectAccessible,
  launch,
  push,
  serveDesigner,
  signIn,
  waitForProject,
} from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });

let project: TestProject;
// Triples the time limit of the tests in this file, where a single wait may already take 30
// seconds.
test.slow();
test.beforeEach(async () => {
  project = await serveDesigner();
});
test.afterEach(() => project.close());

/** Starts a phone that was installed for a project and tag, with a version of the application. */
async function startPhone(
  browser: Browser,
  { code, tag, version = 1 }: { code: string; tag: string; version?: number },
): Promise<Page> {
  // Requests answered by a service worker would pass by the routes below, so it is blocked. The
  // separate context also keeps the phone's storage and session apart from the designer's.
  const context = await browser.newContext({ serviceWorkers: 'block' });
  await context.route('**/environment.json', async (route) => {
    // The real answer is fetched and only the project code and the tag are replaced, so the other
    // settings stay as they were served.
    const environment = (await (await route.fetch()).json()) as object;
    await route.fulfill({
      json: { ...environment, defaultProjectCode: code, defaultProjectTag: tag },
    });
  });
  // The server learns the version from the address, so the number is rewritten there: for version
  // 4, appVersion=1 leaves as appVersion=4. The routes must be in place before the page is opened,
  // or the first requests would go out unchanged.
  await context.route(/appVersion=/, (route) =>
    route.continue({
      url: route
        .request()
        .url()
        .replace(/appVersion=\d+/, `appVersion=${version}`),
    }),
  );
  const phone = await context.newPage();
  await phone.goto(project.phone);
  return phone;
}

const tab = (page: Page, name: string) => page.getByRole('tab', { name }).click();
const simulator = (page: Page) => page.locator('#app-emulator');

/**
 * Selects the element by a right click on its exact text, then rewrites it in its field and
 * confirms with Enter. It returns only once the simulator shows the new text, so a push that
 * follows does not run ahead of the change.
 */
async function changeText(page: Page, from: string, to: string): Promise<void> {
  // While the page is edited, a press means the element around the text.
  const place = { button: 'right', force: true } as const;
  await simulator(page).getByText(from, { exact: true }).click(place);
  const text = page.getByLabel('Texte', { exact: true });
  await text.fill(to);
  await text.press('Enter');
  await expect(simulator(page).getByText(to, { exact: true })).toBeVisible();
}

/** Has a tag deliver the commit of that message. */
async function moveTag(page: Page, message: string): Promise<void> {
  await tab(page, 'Versions de config');
  await page.getByRole('button', { name: 'Modifier Production' }).click();
  await chooseCommit(page, message);
  // Several saves can leave more than one such message on the page, and an expectation on several
  // matches would fail without last().
  await expect(page.getByText('Tag successfully saved').last()).toBeVisible();
}

/**
 * Fills in and saves the form of a tag that is already open. The field takes an id, which is read
 * from the value of the option that shows the message. The message must fit one option only:
 * hasText also matches a part of a text, and reading an attribute from several matches fails.
 */
async function chooseCommit(page: Page, message: string): Promise<void> {
  const commit = page.locator('datalist option', { hasText: message });
  await page.getByLabel('Config commit id').fill((await commit.getAttribute('value')) ?? '');
  await page.getByRole('button', { name: 'Enregistrer', exact: true }).click();
}

test('a new project is designed at once, and devices follow its tag there and back', async ({
  page,
  browser,
}) => {
  await signIn(page, project);
  await page.getByRole('button', { name: 'Créer un nouveau projet' }).click();
  await page.getByLabel('Nom', { exact: true }).fill('Bakery');
  await page.getByLabel('code', { exact: true }).fill('bakery01');
  await page.getByLabel('description').fill('Orders of bread');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Créer un projet' }).click();
  await waitForProject(page);

  await page.getByRole('button', { name: 'Changer de branche' }).click();
  await page.getByLabel('Nom Branche').fill('first');
  await page.getByLabel('Nom Branche').press('Enter');
  await page.locator('#current-branch').selectOption('first');
  // The notice about master must be gone before the first edit, as a sign that the new branch is
  // the current one.
  await expect(page.getByText('Sur « master »')).toBeHidden();
  await tab(page, 'Modifier une page');
  await page.getByText('Ajouter un élément').click();
  await page.getByRole('button', { name: 'Label', exact: true }).click();
  await changeText(page, 'Texte label à définir', 'Bread of today');
  await push(page, 'The first page');

  await tab(page, 'Versions de config');
  await page.locator('app-tag-cmp').getByRole('button', { name: 'Ajouter' }).click();
  await page.getByLabel('display Name').fill('Production');
  await page.getByLabel('technical Name').fill('PROD');
  await page.getByLabel('Nom technique db locale').fill('main');
  await page.getByLabel('Version de code').selectOption({ index: 0 });
  await expectAccessible(page);
  await chooseCommit(page, 'The first page');
  await expect(page.getByText('Tag successfully saved').last()).toBeVisible();

  // The code and the tag must be those typed into the two forms above, because the phone finds its
  // configuration by them.
  const phone = await startPhone(browser, { code: 'bakery01', tag: 'PROD' });
  await expect(phone.getByText('Bread of today')).toBeVisible();

  await changeText(page, 'Bread of today', 'Bread of tomorrow');
  await push(page, 'A better title');
  // The push alone must not reach the phone: the tag still delivers the commit "The first page",
  // so even after a reload the old text stands.
  await phone.reload();
  await expect(phone.getByText('Bread of today')).toBeVisible();
  await moveTag(page, 'A better title');
  await phone.reload();
  await expect(phone.getByText('Bread of tomorrow')).toBeVisible();
  // Going back to the older commit shows that phones follow the tag and not the newest commit.
  await moveTag(page, 'The first page');
  await phone.reload();
  await expect(phone.getByText('Bread of today')).toBeVisible();
});

test('a redirection gives older phones another project', async ({ page, browser }) => {
  await launch(page, project);
  await tab(page, 'Versions de config');
  await expectAccessible(page);
  await page.locator('app-redirection-cmp').getByRole('button', { name: 'Ajouter' }).click();
  await page.getByLabel('Nom du projet').fill('Older phones');
  await page.getByLabel('De', { exact: true }).fill('1');
  await page.getByLabel('À', { exact: true }).fill('3');
  // This code and the tag in the next field are what a phone asks for; the tag chosen after them
  // is what it gets instead.
  await page.getByLabel('Code projet simulé').fill('orders01');
  await page.getByLabel('Tag projet simulé').fill('PROD');
  await page.getByLabel('Redirigé vers tag').selectOption('PROD');
  await expectAccessible(page);
  await page.getByRole('button', { name: 'Enregistrer', exact: true }).click();
  await expect(page.getByText('Redirection successfully saved')).toBeVisible();

  // Both phones ask for the same project and tag, so only the version decides. Version 2 lies
  // within 1 to 3 and gets the project with "Today's round"; version 4 lies above the range and
  // gets the one with "Parts orders".
  const asked = { code: 'orders01', tag: 'PROD' };
  const older = await startPhone(browser, { ...asked, version: 2 });
  await expect(older.getByText("Today's round")).toBeVisible({ timeout: 30_000 });
  const newer = await startPhone(browser, { ...asked, version: 4 });
  await expect(newer.getByText('Parts orders').first()).toBeVisible({ timeout: 30_000 });
});

// Two edits follow the saved version: one is pushed, the other waits. Applying the version must
// undo the first and keep the second.
test('a branch goes back to an older version, and edits that wait lie on top', async ({ page }) => {
  await launch(page, project);
  await tab(page, 'Versions de config');
  await page.getByLabel('Nom de la version à enregistrer').fill('Before the change');
  await page.getByRole('button', { name: 'Save the current version' }).click();
  await expect(page.getByText('Config successfully saved')).toBeVisible();
  await waitForProject(page);

  await changeText(page, "Today's round", 'Another round');
  await push(page, 'A change to regret');
  // The second edit is made on another page and is not pushed, so each of the two can be checked
  // by itself at the end.
  await choosePage(page, 'projects');
  await changeText(page, 'Other applications', 'More applications');

  await tab(page, 'Versions de config');
  await page.getByRole('button', { name: 'Apply this version Before the change' }).click();
  // The one commit that still waits is the change to "More applications", which must also show in
  // the simulator after the older version was applied.
  await expect(page.getByText('1 commit(s) en attente')).toBeVisible();
  await waitForProject(page);
  await expect(simulator(page).getByText('More applications')).toBeVisible();
  await tab(page, 'Modifier une page');
  await choosePage(page, 'home');
  await expect(simulator(page).getByText("Today's round")).toBeVisible();
});

test('phones follow a tag that was edited, until a version is chosen for it', async ({
  page,
  browser,
}) => {
  await launch(page, project);
  await tab(page, 'Versions de config');
  // Only the display name is changed and no commit is chosen, so the tag must go on following: the
  // push below has to reach the phone without another step.
  await page.getByRole('button', { name: 'Modifier DEV' }).click();
  await page.getByLabel('display Name').fill('Trial');
  await page.getByRole('button', { name: 'Enregistrer', exact: true }).click();
  await expect(page.getByText('Tag successfully saved')).toBeVisible();
  await page.getByLabel('Nom de la version à enregistrer').fill('Before');
  await page.getByRole('button', { name: 'Save the current version' }).click();
  await expect(page.getByText('Config successfully saved')).toBeVisible();
  await waitForProject(page);
  await changeText(page, "Today's round", 'Another round');
  await push(page, 'For all who follow');
  const phone = await startPhone(browser, { code: 'maintenance01', tag: 'DEV' });
  await expect(phone.getByText('Another round')).toBeVisible({ timeout: 30_000 });

  await tab(page, 'Versions de config');
  const tagOfVersion = page.getByLabel('Tag Before', { exact: true });
  // Two steps of the keys lead to the tag, and none of them counts.
  await tagOfVersion.press('ArrowDown');
  await tagOfVersion.press('ArrowDown');
  await expect(tagOfVersion).toHaveValue('DEV');
  // Leaving the field with Tab drops the choice. The value is empty again, and the reloaded phone
  // still shows the pushed text, so the arrow keys alone have changed nothing for the devices.
  await tagOfVersion.press('Tab');
  await expect(tagOfVersion).toHaveValue('');
  await phone.reload();
  await expect(phone.getByText('Another round')).toBeVisible({ timeout: 30_000 });
  await tagOfVersion.press('ArrowDown');
  await tagOfVersion.press('ArrowDown');
  // Enter confirms what the same two steps reached. From here the tag delivers the version
  // "Before", which was saved ahead of the change, and the phone goes back to "Today's round".
  await tagOfVersion.press('Enter');
  // The comparison heeds upper and lower case, so a "DEV" in this row would not make it fail.
  await expect(page.locator('app-tag-cmp tr', { hasText: 'Trial' })).not.toContainText('dev');
  await phone.reload();
  await expect(phone.getByText("Today's round")).toBeVisible({ timeout: 30_000 });
});
