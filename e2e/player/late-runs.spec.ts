/*
 * Checks that what a user starts by a press ends in the database it was started in, even when
 * another user signs in or another project opens meanwhile. The helpers build one page of buttons
 * with slow actions, a list and a form. The tests serve it, start such runs, switch user or
 * project, wait until the runs are over and then look at both sides: what has arrived and what
 * must not have.
 */
import { expect, test } from '@playwright/test';
import { cp, readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { button, page as pageOf, piece, serveProject, visits } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

let project: TestProject;
test.afterEach(() => project.close());

/**
 * One counter for the whole module gives each action built with it a higher queueOrder than the
 * one before. Arguments are evaluated from left to right, so the actions of a button are numbered
 * in the order in which they are written.
 */
let order = 0;
const execute = (expression: string) =>
  piece('ExecuteExpression', { expression, queueOrder: order++ });
const reload = () => execute("transferService.sendDynamicEvent({ type: 'ReloadList', data: {} })");
const add = (place: string) => `updateStoreService.createDocument('visit', { place: '${place}' })`;
/** Stands for a back end that takes its time. */
const wait = () => execute('rxjs.timer(1500)');
const submission = piece('SubmitForm', { type: 'storeDB', database: 'visit' });

const signIn = (name: string) =>
  button(
    name,
    piece('ManageDatabase', { username: `'${name}'`, queueOrder: order++ }),
    reload(),
    piece('DisplayToast', { text: `Hello ${name}`, queueOrder: order++ }),
  );
const visitList = piece('ListBasic', {
  database: 'visit',
  tapAction: piece('PressAction', {
    type: 'action',
    actions: [wait(), piece('Update', { field: 'remark', to: 'is closed', queueOrder: order++ })],
  }),
  elements: [
    piece('Label', {
      evalText: '`${pageData.document.place} ${pageData.document.remark ?? "is open"}`',
    }),
  ],
});
/**
 * 'Add later' writes Cellar after 1500 ms and Roof some 200 ms later. 'Add when told' has no
 * timer: it writes Gate at the next ReloadList event, such as the one a sign-in sends, and take(1)
 * keeps it from writing again at later ones.
 */
const home = pageOf('home', [
  signIn('Ann'),
  signIn('Bob'),
  button('Add', execute(add('Attic')), reload()),
  button(
    'Add later',
    wait(),
    execute(add('Cellar')),
    execute(`rxjs.timer(200).pipe(rxjsOperators.switchMap(() => ${add('Roof')}))`),
  ),
  button(
    'Add when told',
    execute(`transferService.dynamicEvents.pipe(
      rxjsOperators.filter(({ type }) => type === 'ReloadList'),
      rxjsOperators.take(1), rxjsOperators.switchMap(() => ${add('Gate')}))`),
  ),
  visitList,
  piece('Form', {
    elements: [
      piece('LabelAndTextQuestion', { key: 'place', label: 'Place' }),
      piece('SubmitButton', {
        text: 'Save',
        order: 9,
        actionList: piece('ActionList', { actions: [submission] }),
      }),
    ],
  }),
  piece('ConfigManagerMulti'),
]);
const settings = { ...visits, actionList: piece('ActionList', { actions: [] }) };

/** Adds another project, which has a table of the same name with other columns. */
async function addParts(): Promise<void> {
  const folder = join(project.folder, '../parts');
  await cp(project.folder, folder, { recursive: true });
  // The merge is shallow: an entry that members answers replaces the old one whole. A caller who
  // wants to keep the rest of a nested entry has to spread it himself, as is done for object
  // below.
  const change = async (file: string, members: (content: Piece) => object) => {
    const content = JSON.parse(await readFile(join(folder, file), 'utf8')) as Piece;
    await writeFile(join(folder, file), JSON.stringify({ ...content, ...members(content) }));
  };
  const fields = [{ name: 'part', type: 'TEXT' }];
  const migration = { id: '1', type: 'createTable', tableName: 'visit', fields };
  // The user has the same name as in the first project, so only the project tells the two
  // databases apart.
  const open = piece('ManageDatabase', { username: "'Ann'" });
  await change('global-config.json', ({ object }) => ({
    object: {
      ...object,
      databaseManager: piece('DatabaseManager', { migrations: { 1: migration } }),
      actionList: piece('ActionList', { actions: [open] }),
    },
  }));
  const count = `accessStoreService.getAllDocumentForTable('visit').pipe(
    rxjsOperators.map(({ length }) => length + ' parts'))`;
  const tell = button('Count', piece('DisplayToast', { evalText: count }));
  await change('pages/home.json', () => pageOf('home', [tell]));
}

for (const build of ['web', 'phone'] as const) {
  test(`what a user has begun stays his when another one signs in, ${build}`, async ({ page }) => {
    project = await serveProject([home], settings);
    await page.goto(project[build]);
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    const rows = page.getByText(/ is (open|closed)/);
    const signIn = async (name: string) => {
      await press(name);
      await expect(page.getByText(`Hello ${name}`).last()).toBeVisible();
    };
    await signIn('Bob');
    await press('Add');
    await expect(rows).toHaveText(['Attic is open']);
    await page.reload();
    await signIn('Ann');
    await press('Add');
    await expect(rows).toHaveText(['Attic is open']);
    // A row ignores what a press on a button may have meant for it.
    await page.waitForTimeout(300);
    await rows.click();
    await press('Add later');
    await press('Add when told');
    await page.getByRole('textbox', { name: 'Place' }).fill('Garden');
    // Bob signs in while four things of Ann's are still open: the tap on Attic, both adding runs
    // and the text in the form. His sign-in sends the event that Gate waits for, and Save is
    // pressed in his time with her text.
    await signIn('Bob');
    await press('Save');
    // 'Add later' takes the longest, about 1700 ms.
    await page.waitForTimeout(2500);
    await signIn('Bob');
    await expect(rows).toHaveText(['Attic is open']);
    await signIn('Ann');
    await expect(rows).toHaveCount(5);
    for (const text of ['Roof is open', 'Cellar is open', 'Gate', 'Garden is', 'Attic is closed']) {
      await expect(rows.filter({ hasText: text })).toHaveCount(1);
    }
  });
  test(`a run ends in its own project when another one opens, ${build}`, async ({ page }) => {
    project = await serveProject([home], settings);
    await addParts();
    await page.goto(project[build]);
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    await press('Ann');
    await expect(page.getByText('Hello Ann')).toBeVisible();
    await press('Add later');
    await page.getByRole('textbox').last().fill('parts');
    await page.getByRole('textbox').last().press('Enter');
    await expect(page.getByText('Count')).toBeVisible();
    // Cellar and Roof fall due while the second project is open. Had they gone into its table of
    // the same name, Count would tell of more than 0 parts.
    await page.waitForTimeout(2500);
    await press('Count');
    await expect(page.getByText('0 parts')).toBeVisible();
    // The first project is free for others again. A phone has one window only.
    const otherTab = build === 'web' ? await page.context().newPage() : page;
    await otherTab.goto(project[build]);
    await otherTab.getByRole('button', { name: 'Ann', exact: true }).click();
    await expect(otherTab.getByText('Cellar is open')).toHaveCount(1);
    await expect(otherTab.getByText('Roof is open')).toHaveCount(1);
  });
}
