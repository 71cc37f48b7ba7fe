/*
 * Checks that the values handed from page to page stay the same after the flows were saved in the
 * designer. A small project with three pages, its flows and a database is described as data and
 * served before each test. The test walks through it in the emulator, saves without changing
 * anything, pushes, and walks again after a reload and on the phone. The texts of the first walk
 * are the measure for the other two.
 */
import { expect, test } from '@playwright/test';
import type { Locator, Page } from '@playwright/test';
import { button, flow, link, page as pageOf, piece, serveProject } from '../player/test-project.ts';
import type { TestProject } from '../player/test-project.ts';
import { expectAccessible, launch, push, waitForProject } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
// Triples the timeout of the tests in this file.
test.slow();

const constant = (key: string, value: string) => ({ type: 'constantValue', key, value });
/**
 * The name serves as key and as value, so a page gets the variable under the name it was stored
 * by.
 */
const stored = (value: string) => ({ type: 'storedVariable', key: value, value });

/** Groups of every kind, with two that differ only in their condition, and a variable without a name. */
const flows = flow(
  {
    type: 'write',
    routes: ['home'],
    writeVariables: [constant('site', '1'), constant('draft', 'yes'), constant('mode', 'none')],
  },
  {
    type: 'write',
    routes: ['home'],
    actionRefCondition: 'edit',
    writeVariables: [constant('mode', 'edit')],
  },
  {
    type: 'write',
    routes: ['home'],
    actionRefCondition: 'new',
    writeVariables: [constant('mode', 'new')],
  },
  {
    type: 'read',
    routes: ['visit'],
    usePriority: 2,
    readVariables: [
      stored('mode'),
      { type: 'loadDbDocFromLobalId', key: 'document', table: 'site', id: 'site' },
    ],
  },
  { type: 'read', routes: ['visit'], usePriority: 1, readVariables: [stored('draft')] },
  { type: 'delete', routes: ['visit'], deleteVariables: ['draft'] },
  { type: 'exit', routes: ['visit'], deleteVariables: ['mode'] },
  { type: 'preserve', routes: ['list'] },
  {
    type: 'read',
    routes: ['list'],
    readVariables: [stored('mode'), stored('draft'), stored('site')],
  },
);
/**
 * The second migration needs the table made by the first. Its single row is the one found with
 * site '1', the constant written on home, which is why 'visit' can show 'Cellar'.
 */
const databaseManager = piece('DatabaseManager', {
  migrations: {
    '1': {
      id: '1',
      type: 'createTable',
      tableName: 'site',
      fields: [{ name: 'name', type: 'TEXT' }],
    },
    '2': { id: '2', type: 'customSQL', customSql: "INSERT INTO site (name) VALUES ('Cellar')" },
  },
});
/**
 * The actionRef decides which conditional group applies: 'edit' and 'new' each set their own mode,
 * while the empty one matches neither, so mode keeps the 'none' of the group without a condition.
 */
const leave = (text: string, actionRef: string) =>
  button(text, piece('Link', { route: 'visit', actionRef }));
/**
 * Shows the route, the three variables and the name of the document in one line. The template
 * strings turn a missing value into the word 'undefined', so a variable that was not handed on can
 * be seen in the text.
 */
const received = () =>
  piece('Label', {
    evalText:
      "[pageData.currentRoute, ...['mode', 'draft', 'site'].map((key) => `${pageData.entryData?.[key]}`), `${pageData.entryData?.document?.name}`].join(' ')",
  });
/**
 * The links lead from home to visit, to list and back to home, so each round of the walk starts
 * where the last one ended.
 */
const pages = [
  pageOf('home', [leave('Edit', 'edit'), leave('Add', 'new'), leave('Look', '')]),
  pageOf('visit', [received(), link('List', 'list')]),
  pageOf('list', [received(), link('Home', 'home')]),
];

let project: TestProject;
test.beforeEach(async () => {
  project = await serveProject(
    pages,
    { ...flows, databaseManager },
    { configDisplay: true, defaultProjectTag: 'DEV' },
  );
});
test.afterEach(() => project.close());

/** What the pages get on each way through the application. */
async function walk(application: Page | Locator): Promise<string[]> {
  const texts: string[] = [];
  for (const way of ['Edit', 'Add', 'Look']) {
    await application.getByRole('button', { name: way }).click();
    // The pattern begins with the route and innerText waits for a match, so the text is not read
    // before the page has changed.
    texts.push(await application.getByText(/^\s*visit /).innerText());
    await application.getByRole('button', { name: 'List' }).click();
    texts.push(await application.getByText(/^\s*list /).innerText());
    await application.getByRole('button', { name: 'Home' }).click();
  }
  return texts;
}

test('flows hand on the same values after they were saved by their variables', async ({
  page,
  browser,
}) => {
  await launch(page, project);
  const before = await walk(page.locator('#app-emulator'));
  // For 'Edit', mode is first 'none' and then 'edit', and draft is 'yes'. site is undefined on
  // visit because no group reads it there, though it is used to load the document. On list, draft
  // was deleted by visit and mode on its exit, so only site '1' is left, and no document is
  // loaded.
  expect(before).toEqual([
    'visit edit yes undefined Cellar',
    'list undefined undefined 1 undefined',
    'visit new yes undefined Cellar',
    'list undefined undefined 1 undefined',
    'visit none yes undefined Cellar',
    'list undefined undefined 1 undefined',
  ]);
  await page.getByRole('tab', { name: 'Flux de la page' }).click();
  await page.getByRole('button', { name: 'mode', exact: true }).click();
  await expectAccessible(page);
  // Nothing was changed, yet saving makes a commit: the groups are written again from their
  // variables, and that must not alter what the pages get.
  await page.getByRole('button', { name: 'Sauvegarder' }).click();
  await expect(page.getByRole('button', { name: '1 commit(s) en attente' })).toBeVisible();
  await push(page, 'Saved untouched');

  await page.reload();
  await page.getByRole('button', { name: 'Charger projet en cours' }).click();
  await waitForProject(page);
  expect(await walk(page.locator('#app-emulator'))).toEqual(before);

  // browser.newPage opens a context of its own, so the phone shares no storage with the designer.
  const phone = await browser.newPage();
  await phone.goto(project.phone);
  expect(await walk(phone)).toEqual(before);
  await phone.close();
});
