/*
 * Builds a small two-page project, partly out of JSON examples in the documentation, and plays it
 * in a browser as the web and the phone build. The examples are read and parsed while the module
 * loads, then set into hand-written pages and settings, so a changed example changes what is
 * played. The test adds notes under a customer, exchanges them, and asks both the page and the
 * back end whose notes they are. Each step builds on the rows and the page that the one before
 * left behind.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { readFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { findBrowser } from '../../scripts/browser.mjs';
import { button, link, page, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

// Plays what `docs/projects.md` shows, as it is written there.

const text = readFileSync(join(import.meta.dirname, '../../docs/projects.md'), 'utf8');
/**
 * The lazy group ends a block at the first closing fence. A block that is not valid JSON throws
 * here, before any test of this file is declared.
 */
const blocks = [...text.matchAll(/^```json\n(.*?)^```/gms)].map(
  ([, block]) => JSON.parse(block) as Piece & Piece['object'],
);
/**
 * The cast hides a miss: an id that the documentation does not show gives undefined, and nothing
 * fails at this point.
 */
const findPiece = (id: string) => blocks.find(({ object }) => object?.['id'] === id) as Piece;
const addDataToForm = [findPiece('ManageData-customer')];
/**
 * Taken from the raw text, not from the parsed blocks: the first occurrence in the document
 * counts.
 */
const evalPath = /"evalPath": "([^"]+)"/.exec(text)?.[1];

/**
 * Puts an api_id column before the given fields; readNotes finds the customer of a note by it.
 */
const createTable = (id: string, tableName: string, ...fields: object[]) => ({
  id,
  type: 'createTable',
  tableName,
  fields: [{ name: 'api_id', type: 'INTEGER' }, ...fields],
});
const relation = { dbName: 'customer', objectFieldName: 'customerData' };
/**
 * For the table note the suffixes become note/documents, note and note/. The toast stands last in
 * the queue because exchange() takes it as the sign that the work is done.
 */
const synchronise = button(
  'Synchronise',
  piece('Synchronization', {
    username: "'ann'",
    password: "'secret'",
    tables: ['customer', 'note'].map((name) =>
      piece('SyncTable', {
        name,
        pullSuffix: `${name}/documents`,
        postSuffix: name,
        putSuffix: `${name}/`,
      }),
    ),
  }),
  piece('GenerateDynamicData', { dataType: 'ReloadList', evalValue: 'null', queueOrder: 1 }),
  piece('DisplayToast', { text: 'Exchanged', queueOrder: 2 }),
);

/**
 * The backquoted text is a template for the player to evaluate, not for this file. Its word
 * "found" tells the notes from the customers on the same page.
 */
const home = page('home', [
  synchronise,
  piece('ListBasic', {
    database: 'customer',
    height: '',
    tapAction: piece('PressAction', {
      type: 'action',
      actions: [piece('Link', { route: 'customer', actionRef: 'customer' })],
    }),
    elements: [piece('Label', { evalText: 'pageData.document.name' })],
  }),
  findPiece('Form-search'),
  piece('ListBasic', {
    id: 'ListBasic-notes',
    order: 2,
    database: 'note',
    height: '',
    filters: [findPiece('Filter-search')],
    elements: [
      piece('Label', { evalText: '`found ${pageData.document.title}`' }),
      piece('Picture', { type: 'evalPath', evalPath, height: '20' }),
    ],
  }),
]);
const customer = page('customer', [
  link('Home', 'home'),
  piece('ListBasic', {
    database: 'note',
    height: '',
    filters: [findPiece('Filter-notes-of-customer')],
    elements: [
      piece('Label', {
        evalText: '`${pageData.document.title} of ${pageData.document.customerData?.name}`',
      }),
    ],
  }),
  piece('Form', {
    elements: [
      piece('LabelAndTextQuestion', { key: 'title', label: 'Title' }),
      piece('MediaQuestion', { key: 'photos', button: button('Take', piece('TakePicture')) }),
      piece('SubmitButton', {
        text: 'Save',
        actionList: piece('ActionList', {
          actions: [
            piece('SubmitForm', { type: 'storeDB', database: 'note', addDataToForm }),
            piece('Link', { route: 'home', queueOrder: 1 }),
          ],
        }),
      }),
    ],
  }),
]);
/**
 * Ann gets notes during the test and Bob none, so that both a filled and an empty list are seen.
 */
const settings = {
  databaseManager: piece('DatabaseManager', {
    migrations: {
      1: createTable('1', 'customer', { name: 'name', type: 'TEXT' }),
      2: createTable(
        '2',
        'note',
        { name: 'title', type: 'TEXT' },
        { name: 'photos', type: 'IMAGE' },
        { name: 'customer', type: 'RELATION', relation },
      ),
    },
  }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"worker"' }),
      piece('ExecuteExpression', {
        expression: `updateStoreService.updateDocuments('customer', [{ name: 'Ann' }, { name: 'Bob' }])`,
      }),
    ],
  }),
  transitionManager: piece('TransitionManager', {
    flows: blocks.filter((block) => block['name'] === 'customers'),
  }),
};

// Chromium then plays a made-up camera picture and grants the permission itself, so no device or
// prompt holds up the test.
test.use({
  launchOptions: {
    executablePath: findBrowser(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

/**
 * Expects the home page to be open and ends there again, once the new note is listed. Here and in
 * the test, page is the browser page and hides the imported page().
 */
async function addNote(page: Page, build: string, name: string, title: string): Promise<void> {
  await page.getByText(name, { exact: true }).click();
  await page.getByRole('button', { name: 'Take', exact: true }).click();
  await page.getByRole('button', { name: 'Take the picture' }).click();
  if (build === 'web') {
    await page.getByRole('button', { name: 'OK' }).click();
  }
  // Saving waits for this button, which shows that the form has the picture.
  await expect(page.getByRole('button', { name: 'Remove' })).toBeVisible();
  await page.getByRole('textbox', { name: 'Title' }).fill(title);
  await page.getByRole('button', { name: 'Save' }).click();
  await expect(page.getByText(`found ${title}`)).toBeVisible();
}

async function exchange(page: Page): Promise<void> {
  const message = page.getByText('Exchanged', { exact: true });
  // A toast left from an earlier exchange would otherwise pass for the answer to this one.
  await expect(message).toBeHidden();
  await page.getByRole('button', { name: 'Synchronise' }).click();
  await expect(message).toBeVisible();
}

/** What the back end has of the notes: their titles, and the names of their customers. */
async function readNotes({ peers }: TestProject): Promise<unknown[]> {
  const [customers, notes] = await Promise.all(
    ['customer', 'note'].map(async (table) => {
      const answer = await fetch(`${peers}/back-end/maintenance01/${table}/documents`);
      return ((await answer.json()) as { documents: Record<string, unknown>[] }).documents;
    }),
  );
  // A note whose customer is not among the rows gets undefined in place of a name, so a lost
  // relation shows up in the comparison.
  return notes.map(({ title, customer }) => [
    title,
    customers.find(({ api_id }) => api_id === customer)?.['name'],
  ]);
}

function countPictures(page: Page): Promise<number> {
  // An image that is still loading or broken has a natural width of 0 and is not counted.
  return page
    .locator('img')
    .evaluateAll(
      (images: HTMLImageElement[]) => images.filter((image) => image.naturalWidth).length,
    );
}

for (const build of ['web', 'phone'] as const) {
  test(`rows keep what they belong to, and a list its search, ${build}`, async ({ page }) => {
    const project = await serveProject([home, customer], settings);
    // Those of the sample have no table here.
    await writeFile(join(project.folder, 'documents.json'), '{}');
    await page.goto(project[build]);
    await addNote(page, build, 'Ann', 'Roof');
    await exchange(page);
    expect(await readNotes(project)).toEqual([['Roof', 'Ann']]);
    // This note is not sent before the second exchange, so a sent and an unsent row stand side by
    // side until then.
    await addNote(page, build, 'Ann', 'Door');
    await expect.poll(() => countPictures(page)).toBe(2);
    await page.getByText('Ann', { exact: true }).click();
    await expect(page.getByText('Roof of Ann')).toBeVisible();
    await expect(page.getByText('Door of Ann')).toBeVisible();
    await page.getByRole('button', { name: 'Home' }).click();
    await page.getByText('Bob', { exact: true }).click();
    // Waits for Bob's page first; a count of 0 would also hold on a page that has not been drawn.
    await expect(page.getByRole('textbox', { name: 'Title' })).toBeVisible();
    await expect(page.getByText(' of ')).toHaveCount(0);
    await page.getByRole('button', { name: 'Home' }).click();

    // Both titles contain "oo", but only Roof contains "roo" when case is ignored, so the second
    // filling must drop Door.
    await page.getByRole('textbox', { name: 'Search' }).fill('oo');
    await page.getByRole('textbox', { name: 'Search' }).fill('roo');
    await expect(page.getByText('found Door')).toHaveCount(0);
    await exchange(page);
    // The exchange reloads the list, and the search must still apply: exactly one note may be
    // shown. Door is hidden by it, yet must have reached the back end.
    await expect(page.getByText('found')).toHaveText(['found Roof']);
    expect(await readNotes(project)).toContainEqual(['Door', 'Ann']);
    await project.close();
  });
}
