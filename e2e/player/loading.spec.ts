/*
 * Checks what the player shows when a project is loaded, loaded again after a change, or loaded
 * from a server that fails. A test serves a project into the shared variable, opens its web or
 * phone address and reads the page. Between loads it can rewrite files of the project or send
 * switches to the server, whose journal tells which requests came. The hook after each test closes
 * the project, so a test has to serve one first.
 */
import { devices, expect, test } from '@playwright/test';
import { mkdir, writeFile } from 'node:fs/promises';
import { dirname, join } from 'node:path';
import type { JournalEntry, Switch } from '../../peers/journal.ts';
import { button, link, page as pageOf, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

test.use({ ...devices['Pixel 7'], locale: 'en-US' });

/**
 * One pixel wide, which the test of styles and pictures takes as the sign that a picture has
 * loaded, since a missing one measures 0.
 */
const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNk+M9QDwADhgGAWjR9awAAAABJRU5ErkJggg==',
  'base64',
);

let project: TestProject;

test.afterEach(() => project.close());

const label = (text: string): Piece => piece('Label', { text });

/** Changes a file of the project, and with it the version that the next load finds. */
async function change(file: string, content: object): Promise<void> {
  const path = join(project.folder, file);
  await mkdir(dirname(path), { recursive: true });
  await writeFile(path, Buffer.isBuffer(content) ? content : JSON.stringify(content));
}

/**
 * Writes one picture under the given names, then a list of just these names. The list replaces the
 * earlier one, so a later call has to repeat the names that should stay.
 */
async function useAssets(...names: string[]): Promise<void> {
  await Promise.all(names.map((name) => change(`assets/${name}`, picture)));
  await change(
    'assets.json',
    names.map((name) => ({ name, assetName: name })),
  );
}

/** Makes the configuration server fail at the requests of a path. */
function breakServer(...switches: Switch[]): Promise<unknown> {
  // Sends the whole set of switches, and without arguments an empty one, with which the tests let
  // the server answer again.
  return fetch(`${project.peers}/journal/switches`, {
    method: 'PUT',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(switches),
  });
}

/**
 * Compares only the beginning of the address, so one path can stand for several: "get-config"
 * finds both "get-config-info-prod" and "get-config-by-commit".
 */
async function getRequests(path: string): Promise<JournalEntry[]> {
  const journal = (await (await fetch(`${project.peers}/journal`)).json()) as JournalEntry[];
  return journal.filter(({ url }) => url.startsWith(path));
}

for (const build of ['web', 'phone'] as const) {
  test(`an address that leads nowhere opens the first page, ${build}`, async ({ page }) => {
    project = await serveProject([pageOf('home', [label('Home')])]);
    for (const address of ['main/nowhere', 'somewhere/else']) {
      await page.goto(project[build] + address);
      await expect(page.getByText('Home')).toBeVisible();
    }
  });
}

for (const build of ['web', 'phone'] as const) {
  test(`a private window that keeps no database says so, ${build}`, async ({ page }) => {
    project = await serveProject();
    await page.addInitScript(() => {
      navigator.storage.getDirectory = () => Promise.reject(new Error('Security error'));
    });
    await page.goto(project[build]);
    await expect(page.getByRole('alert')).toContainText('This private window keeps no data');
    await expect(page.getByRole('status').getByText('private window')).toBeVisible();
    // The date does without a database.
    await expect(page.getByText(/day \d/)).toBeVisible();
  });
}

for (const build of ['web', 'phone'] as const) {
  test(`the browser is asked to keep the data after the first save, ${build}`, async ({ page }) => {
    project = await serveProject();
    await page.addInitScript(() => {
      // toggleAttribute returns true when it sets the mark, so the first question is answered with
      // consent. A second one would remove the mark and be answered with false.
      StorageManager.prototype.persist = async () =>
        document.documentElement.toggleAttribute('data-asked');
    });
    await page.goto(project[build]);
    await page.getByText('Oven, yearly check').click();
    await expect(page.locator('html[data-asked]')).toHaveCount(0);
    // A visit saves by itself.
    await page.getByRole('textbox', { name: 'Remarks' }).fill('Ring twice.');
    await expect(page.locator('html[data-asked]')).toHaveCount(1);
  });
}

test('the configuration is asked for while the program is on its way, and only once', async ({
  page,
}) => {
  project = await serveProject([pageOf('home', [label('Version 0')])]);
  for (const version of ['Version 0', 'Version 1']) {
    await change('pages/home.json', pageOf('home', [label(version)]));
    let release = () => {};
    const arrival = new Promise<void>((resolve) => (release = resolve));
    // Holds back the main script until release is called. A request for the configuration that
    // comes before then cannot be the work of that script.
    await page.route('**/main-*.js', (route) => arrival.then(() => route.continue()));
    const asked = page.waitForRequest(/get-config-by-commit/);
    // The load event cannot come while the main script is held, so waiting for it here would run
    // into the time limit.
    await page.goto(project.web, { waitUntil: 'commit' });
    await asked;
    release();
    await expect(page.getByText(version)).toBeVisible();
    await page.unroute('**/main-*.js');
  }
  // Two loads, each with one request for the info and one by commit, make 4. Asking twice in one
  // load would give more.
  expect(await getRequests('/config/maintenance01/get-config')).toHaveLength(4);
});

for (const build of ['web', 'phone'] as const) {
  test(`a load that breaks off leaves the application usable, ${build}`, async ({ page }) => {
    const showVersion = (text: string): Promise<void> =>
      change('pages/home.json', pageOf('home', [label(text)]));
    project = await serveProject([pageOf('home', [label('Version 0')])]);
    await useAssets('a.png');

    const config = '/config/maintenance01/get-config';
    // Nothing is kept from an earlier load yet, so whichever of the two requests breaks off, there
    // is no page to show.
    for (const path of [`${config}-info-prod`, `${config}-by-commit`]) {
      await breakServer({ path, lostReply: 'half' });
      await page.goto(project[build]);
      await expect(page.getByRole('alert')).toContainText('No internet connection');
    }
    await breakServer();
    await page.goto(project[build]);
    await expect(page.getByText('Version 0')).toBeVisible();

    // What shows depends on the request that breaks. Without the info or the configuration, the
    // version kept from the round before stays: in the second round the files hold version 2, and
    // version 1 shows. If only the pictures fail, the new version shows at once: the third round
    // writes version 3 and expects it.
    const steps = [
      { path: `${config}-info-prod`, shown: 'Version 0' },
      { path: `${config}-by-commit`, shown: 'Version 1' },
      { path: '/asset/maintenance01/get-zip-url', shown: 'Version 3' },
      { path: '/asset/maintenance01/archive', shown: 'Version 4' },
    ];
    for (const [index, { path, shown }] of steps.entries()) {
      await showVersion(`Version ${index + 1}`);
      await breakServer({ path, lostReply: 'half' });
      await page.reload();
      await expect(page.getByText(shown)).toBeVisible();

      // The whole load in between makes the new version the one that is kept, on which the next
      // round falls back.
      await breakServer();
      await page.reload();
      await expect(page.getByText(`Version ${index + 1}`)).toBeVisible();
    }
  });
}

for (const build of ['web', 'phone'] as const) {
  test(`who edits a project's files reads over the page what is wrong in them, ${build}`, async ({
    page,
  }) => {
    project = await serveProject();
    const fault = 'garden01/pages/home.json, line 9: there is no kind "Labl"';
    await page.route('**/get-config-info-prod/**', async (route) => {
      const answer = await route.fetch();
      await route.fulfill({ json: { ...(await answer.json()), faults: [fault] } });
    });
    await page.goto(project[build]);
    await expect(page.getByRole('alert').filter({ hasText: fault })).toBeVisible();
    await page.getByRole('button', { name: 'OK' }).click();
    await expect(page.getByText(fault)).toHaveCount(0);
  });
}

test('a project that starts again leaves its drawer, and what waited for it', async ({ page }) => {
  // One press opens the drawer and then has a link to follow. The link must be lost when the
  // project starts again, or the page "Other" would show in place of home.
  const drawer = [piece('OpenDrawer', { route: 'menu' }), piece('Link', { route: 'other' })];
  project = await serveProject([
    pageOf('home', [label('Home'), button('Menu', ...drawer)]),
    pageOf('menu', [button('Leave', piece('ExitApp'))]),
    pageOf('other', [label('Other')]),
  ]);
  await page.goto(project.web);
  await page.getByText('Menu').click();
  const isRead = page.waitForResponse(/get-config-info/);
  await page.getByText('Leave').click();
  await isRead;
  await expect(page.getByText('Leave')).toBeHidden();
  await expect(page.getByText('Home')).toBeVisible();
  await page.getByText('Menu').click();
  await expect(page.getByText('Leave')).toBeVisible();
  await expect(page).toHaveURL(/home$/);
});

test('a new version brings its styles and pictures', async ({ page }) => {
  const names = ['é.png', 'b.png', 'c.png'];
  // Page 0 links to 1, 1 to 2 and 2 to the last page, so following the links passes each picture
  // once.
  const pictured = names.map((asset, index) =>
    pageOf(`${index}`, [link('Next', `${index + 1}`)], { backgroundImage: { asset } }),
  );
  project = await serveProject([...pictured, pageOf('3', [label('End')])]);
  await useAssets('é.png', 'b.png');
  await page.goto(project.web);
  await expect(page.getByText('Next')).toBeVisible();
  const [{ url }] = await getRequests('/asset/maintenance01/get-zip-url/');
  // The names travel in the address as base64, joined by an underscore. The accent shows whether
  // they were encoded as UTF-8, since toString reads them that way.
  expect(Buffer.from(url.split('/get-zip-url/')[1], 'base64').toString()).toBe('é.png_b.png');

  await useAssets(...names);
  const color = { propertyName: 'color', webValue: 'red' };
  await change('css.json', { btn: { className: 'btn', properties: { color } } });
  await page.reload();
  for (const index of names.keys()) {
    // The address has to change first, or the picture of the page before could be measured.
    await expect(page).toHaveURL(new RegExp(`/${index}$`));
    await expect.poll(() => page.evaluate(readPictureSize)).toBe(1);
    await page.getByText('Next').click();
  }
  await expect(page.getByText('End')).toBeVisible();
  expect(await page.locator('#config-loaded-styles').textContent()).toBe('.btn{color: red;}');
});

/** The width of the picture behind the page. */
async function readPictureSize(): Promise<number> {
  // Runs in the page, handed over as source text, so it can use nothing from this module.
  const style = document.querySelector<HTMLElement>('app-dynamic-page main')?.style;
  const image = new Image();
  image.src = /url\("(.*)"\)/.exec(style?.backgroundImage ?? '')?.[1] ?? '';
  // A picture that is missing or broken ends with width 0 instead of an error, and the poll that
  // calls this tries again.
  await image.decode().catch(() => undefined);
  return image.naturalWidth;
}

test('an application that begins in French greets in French', async ({ page }) => {
  const actions = [piece('ChangeLanguage', { language: 'fr' })];
  const settings = { actionList: piece('ActionList', { actions }) };
  project = await serveProject([pageOf('home', [label('hello')])], settings);
  await change('translations.json', { fr: { hello: 'Bonjour' } });
  await page.goto(project.phone);
  await expect(page.getByText('Bonjour')).toBeVisible();
  await breakServer({ path: '/config', delay: 2000 });
  // It is noted behind the first page.
  await expect(async () => {
    // Each attempt loads again, since a load that began before the language was noted cannot greet
    // in French any more.
    await page.reload();
    const greeting = page.getByRole('heading', { name: /configuration/ });
    await expect(greeting).toHaveText('Chargement de la configuration');
  }).toPass();
  await expect(page.getByText('Bonjour')).toBeVisible();
});

test('edits that the designer has not pushed yet show', async ({ page }) => {
  project = await serveProject([pageOf('home', [label('Pushed')])]);
  await page.goto(project.web);
  await expect(page.getByText('Pushed')).toBeVisible();

  const commit = (changed: Piece): object => ({
    branchName: 'master',
    impactedConfig: { pages: [changed] },
  });
  const commits = [
    commit(pageOf('home', [link('Open', 'new')])),
    commit(pageOf('new', [label('Only here')])),
  ];
  const notPushedCommits = {
    maintenance01: { projectCode: 'maintenance01', notPushedCommits: { master: commits } },
  };
  // Storage belongs to the origin of the page, so the player has to be open before this is
  // written, and the reload lets it read the commits.
  await page.evaluate(
    (git) => localStorage.setItem('localStorageGit', git),
    JSON.stringify({ currentGitBranch: {}, notPushedCommits }),
  );
  await page.reload();
  await page.getByText('Open').click();
  await expect(page.getByText('Only here')).toBeVisible();
});

test('a phone brings its log to the server, a hundred entries at a time', async ({ page }) => {
  const path = '/log/save-from-device';
  const sentMessages = async (): Promise<string[][]> =>
    (await getRequests(path)).map(({ body }) =>
      (body as { logs: { message: string }[] }).logs.map(({ message }) => message),
    );
  project = await serveProject([pageOf('home', [label('Home')])]);
  await page.goto(project.phone);
  await expect(page.getByText('Home')).toBeVisible();
  await page.evaluate(() => {
    for (let line = 0; line < 150; line++) {
      console.error(`line ${line}`);
    }
  });

  // The first reload meets the refusal, which is lifted at the end of the first round. The second
  // sends the same hundred again, and the third the rest.
  await breakServer({ path, status: 500 });
  for (const count of [1, 2, 3]) {
    await page.reload();
    await expect(page.getByText('Home')).toBeVisible();
    await expect.poll(sentMessages).toHaveLength(count);
    // The device forgets what it sent when the answer has come.
    await page.waitForLoadState('networkidle');
    await breakServer();
  }
  const [refused, first, second] = await sentMessages();
  expect(refused).toHaveLength(100);
  expect(first).toEqual(refused);
  // Other messages may stand among the lines, hence the filter. With a hundred entries in the
  // first request, at least 50 lines are left for the second.
  expect([...first, ...second].filter((message) => /^line/.test(message))).toEqual(
    Array.from({ length: 150 }, (_, index) => `line ${index}`),
  );
});

for (const build of ['web', 'phone'] as const) {
  test(`a permanent redirection beats the one of a single load, ${build}`, async ({ page }) => {
    const reload = (scenario: string, tag: string): Piece =>
      button(
        tag,
        piece('ExecuteExpression', {
          expression: `StaticDecoder.createClass('Link', {}).getService('configReloadService')
            .launchReload('${scenario}', 'maintenance01', '${tag}')`,
        }),
      );
    project = await serveProject([
      pageOf('home', [
        label('%%company%%'),
        reload('ConfigManagerSingleLoadCode', 'DEV'),
        reload('ConfigManagerMultiLoadCode', 'PROD'),
      ]),
    ]);
    await page.goto(project[build]);
    // Without "exact", the name with "(test)" would match as well.
    await expect(page.getByText('Atelier Nord', { exact: true })).toBeVisible();
    // The second press asks for PROD, yet the request still has to go to DEV, which the first
    // press left in force.
    for (const tag of ['DEV', 'PROD']) {
      const request = page.waitForRequest(/get-config-info-prod/);
      await page.getByText(tag, { exact: true }).click();
      expect((await request).url()).toContain('/DEV?');
      await expect(page.getByText('Atelier Nord (test)')).toBeVisible();
    }
  });
}
