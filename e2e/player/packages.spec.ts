/*
 * Plays a designer and a phone against one served project, to check which library build the phone
 * runs and how live edits reach it. Two builds are packed once with one private key, and each test
 * serves its own launcher project that carries the public key. Publishing writes straight into the
 * project's data file, edits go over HTTP, and the phone's console tells which build it loaded.
 * The helpers share the project variable, so serve must run before them, and a console watch must
 * start before the page is opened.
 */
import { devices, expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { cp } from 'node:fs/promises';
import { join } from 'node:path';
import { CodeVersions } from '../../peers/configuration/code-versions.ts';
import { openDatabase } from '../../peers/database.ts';
import type { JournalEntry, Switch } from '../../peers/journal.ts';
import { packLibrary } from '../../scripts/pack-library.ts';
import type { PackedLibrary } from '../../scripts/pack-library.ts';
import { createPackageKey } from '../../scripts/package-key.ts';
import { link, page as pageOf, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

// While the browser keeps the application for later, it holds its requests up.
test.use({ ...devices['Pixel 7'], locale: 'en-US', serviceWorkers: 'block' });

const key = createPackageKey();
const designer = `Basic ${Buffer.from('designer:Drawing-1').toString('base64')}`;
let packages: Record<'one' | 'two', PackedLibrary>;
let project: TestProject;

test.beforeAll(async () => {
  // Promise.all keeps the order of its input, so the first result is one and the second is two,
  // whichever is packed first.
  const [one, two] = await Promise.all(
    ['one', 'two'].map((name) => packLibrary(name, key.privateKey)),
  );
  packages = { one, two };
});

test.afterEach(() => project.close());

const label = (text: string): Piece => piece('Label', { text });
const firstPage = pageOf('home', [link('Open the list', 'list')]);
const listPage = (text: string): Piece => pageOf('list', [label(text)]);

/** Serves a launcher, which opens a second project as its designer edits it. */
async function serve(defaultLoadingCodeMode: string): Promise<void> {
  const picker = piece('ConfigManagerMulti', {
    autoReloadAvailable: true,
    knonwProjects: [piece('KnownProject', { name: 'Rounds', code: 'rounds' })],
  });
  const withoutDatabase = { actionList: piece('ActionList', { actions: [] }) };
  // The code that unpacks pictures comes with their first use, out of the package too.
  const picture = piece('Picture', { asset: 'round.png' });
  project = await serveProject([pageOf('home', [picture, picker])], withoutDatabase, {
    defaultLoadingCodeMode,
    installation: { packageKey: key.publicKey, liveCode: 'live1234' },
  });
  // The copy lands beside the served folder as rounds, the code that the launcher's known project
  // carries and that the addresses below use. It must wait for serveProject, which gives the
  // folder to copy.
  await cp(project.folder, join(project.folder, '../rounds'), { recursive: true });
}

/**
 * Makes one build the newest: the entry with its id is taken out and put back with the present
 * time as its version. After one, two, one, the first build has the latest time again. The change
 * is applied to text that is already packed, so an altered text no longer fits its package.
 */
function publish(name: 'one' | 'two', change = (text: string): string => text): void {
  const { versionId: id, text } = packages[name];
  const database = openDatabase(project.dataFile);
  const codeVersions = new CodeVersions(database);
  codeVersions.remove(id);
  codeVersions.publish({ id, version: new Date().toISOString(), name }, change(text));
  database.close();
}

async function saveLive(path: string, body: object): Promise<void> {
  const url = `${project.peers}/config/rounds/save-config-live/live1234${path}`;
  const headers = { authorization: designer, 'content-type': 'application/json' };
  const answer = await fetch(url, { method: 'POST', headers, body: JSON.stringify(body) });
  expect(answer.status).toBe(200);
}

/** Saves the whole configuration of the second project, as a designer does who starts to edit it live. */
async function saveWhole(text: string): Promise<void> {
  // The configuration is fetched by commit, so the commit id of PROD has to be read first.
  // Spreading configRaw keeps the rest, and just the pages are replaced.
  const information = await get('/config/rounds/get-config-info-prod/PROD');
  const version = await get(`/config/rounds/get-config-by-commit/${information.configCommitId}`);
  await saveLive('/full', { ...version.configRaw, pages: [firstPage, listPage(text)] });
}

async function savePart(impactedConfig: object): Promise<void> {
  await saveLive('', { branchName: 'dev', message: '', impactedConfig });
}

async function get(path: string) {
  return (await fetch(`${project.peers}${path}`)).json();
}

async function countDownloads(): Promise<number> {
  const journal = (await get('/journal')) as JournalEntry[];
  // Counts by the start of the address in the server's journal, so a build that the phone already
  // has adds nothing.
  return journal.filter(({ url }) => url.startsWith('/js-code-version/package/')).length;
}

/** Which library the application runs. */
function watchVersions(page: Page): string[] {
  // The array is returned empty and fills as messages come in, so a test holds a live list. A
  // message that doesn't match yields no version and is passed over.
  const seen: string[] = [];
  page.on('console', (message) => {
    const [, version] = /js code version loaded (\S+)/.exec(message.text()) ?? [];
    if (version) {
      seen.push(version);
    }
  });
  return seen;
}

/** Opens the second project from the launcher, to follow its designer, and goes on to its list. */
async function followProject(page: Page): Promise<void> {
  await page.getByRole('switch').tap();
  await page.getByRole('combobox').selectOption('Rounds');
  await page.getByText('Start').tap();
  await page.getByText('Open the list').tap();
}

test('a phone that follows a designer runs the newest library, and keeps its page', async ({
  page,
  context,
}) => {
  await serve('webLoading');
  publish('one');
  await saveWhole('First text');
  const seen = watchVersions(page);
  await page.goto(project.phone);
  await expect(page.locator('img')).toHaveJSProperty('complete', true);
  await followProject(page);
  // Only labels of a build for development tell which library runs.
  await expect(page.getByText('First text', { exact: true })).toBeVisible();
  expect(seen).toEqual(['one']);

  // The build is published before the save, so it is already there when the phone learns of the
  // edit.
  publish('two');
  await saveWhole('Second text');
  await expect(page.getByText('Second text')).toBeVisible();
  expect(seen).toEqual(['one', 'two']);
  expect(await countDownloads()).toBe(2);

  // The old version is on the phone already.
  publish('one');
  await saveWhole('Third text');
  await expect(page.getByText('Third text')).toBeVisible();
  expect(seen).toEqual(['one', 'two', 'one']);

  // A second page of the same context shares the phone's storage. It starts with one, published
  // last, and the count stays at two, so this start fetched no package.
  const opened = await context.newPage();
  const seenLater = watchVersions(opened);
  await page.close();
  await opened.goto(project.phone);
  await expect(opened.getByText('Start')).toBeVisible();
  expect(seenLater).toEqual(['one']);
  expect(await countDownloads()).toBe(2);
});

test('a package that somebody changed never runs', async ({ page }) => {
  const changeOneByte = (text: string): string => text.replace('function', 'functiom');
  await serve('webLoading');
  publish('one', changeOneByte);
  const seen = watchVersions(page);
  await page.goto(project.phone);
  await expect(page.getByRole('alert')).toContainText('error during first app loading');
  publish('one');
  await page.reload();
  await expect(page.getByRole('button', { name: 'Start' })).toBeVisible();

  // An earlier build has run by now, so a damaged two leaves the phone something to start with,
  // and the notice and the Start button stand together.
  publish('two', changeOneByte);
  await page.reload();
  await expect(page.getByText('is damaged or not genuine, so it does not run')).toBeVisible();
  await expect(page.getByRole('button', { name: 'Start' })).toBeVisible();
  publish('two');
  await page.reload();
  await expect(page.getByRole('button', { name: 'Start' })).toBeVisible();
  // The failed first start adds no entry. The others are one after its repair, one again in place
  // of the damaged two, and then two.
  expect(seen).toEqual(['one', 'one', 'two']);
});

for (const mode of ['webLoading', 'localLazyLoad']) {
  test(`an edit stands on the phone within seconds, on the same page, ${mode}`, async ({
    page,
  }) => {
    await serve(mode);
    publish('one');
    await saveWhole('First text');
    const seen = watchVersions(page);
    await page.goto(project.phone);
    await followProject(page);
    await expect(page.getByText('First text')).toBeVisible();
    const libraries = seen.length;

    await savePart({ pages: [listPage('Second text')] });
    await expect(page.getByText('Second text')).toBeVisible();

    // A single request for the live configuration will get status 500. It is set before the edit,
    // so Third text can show up only if the phone asks again after the failure.
    const stumble: Switch = { path: '/config/rounds/get-config-live', status: 500, times: 1 };
    await fetch(`${project.peers}/journal/switches`, {
      method: 'PUT',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify([stumble]),
    });
    await savePart({ pages: [listPage('Third text')] });
    await expect(page.getByText('Third text')).toBeVisible();
    expect(seen).toHaveLength(libraries);

    // A whole reload, which restarts the application in some modes, does not end the following.
    await savePart({ assets: [] });
    await savePart({ pages: [listPage('Fourth text')] });
    await expect(page.getByText('Fourth text')).toBeVisible();
    await savePart({ pages: [listPage('Fifth text')] });
    await expect(page.getByText('Fifth text')).toBeVisible();
  });
}

test('a first start that did not learn which library to run tries again', async ({ page }) => {
  await serve('webLoading');
  const lookup = '**/get-js-code-version/**';
  await page.route(lookup, (route) => route.abort());
  await page.goto(project.phone);
  await expect(page.getByRole('alert')).toBeVisible();
  // The block is lifted before the tap, so the second attempt runs in the same page and gets its
  // answer.
  await page.unroute(lookup);
  await page.getByText('Try again').tap();
  await expect(page.getByText('Start')).toBeVisible();
});
