/*
 * Checks that documents stored in the database "Main" are found again after signing in, in a
 * database of the user's own, and that "Main" is then gone. The buttons of a one-page project run
 * expressions inside the player, first to fill the old database and then to switch to the new one.
 * The test reads the result from the page and from the browser's private file system.
 */
import { expect, test } from '@playwright/test';
import { button, page as pageOf, piece, serveProject } from './test-project.ts';

const databaseManager = piece('DatabaseManager', {
  migrations: {
    '01': {
      id: '01',
      type: 'createTable',
      tableName: 'customer',
      fields: [{ name: 'name', type: 'TEXT' }],
    },
  },
});
const execute = (expression: string) => piece('ExecuteExpression', { expression });
/**
 * The operation starts only once the database is open and its tables exist, since `switchMap`
 * waits for the migration to emit.
 */
const inMain = (operation: string) =>
  execute(
    `accessStoreService.database.initAndMigrate("Main").pipe(rxjsOperators.switchMap(() => ${operation}))`,
  );
/**
 * Joins the names with commas, so the single customer shows as "Ada" and a document moved twice
 * would show as "Ada,Ada".
 */
const names = `accessStoreService.getAllDocumentForTable("customer").pipe(
  rxjsOperators.map((customers) => customers.map(({ name }) => name).join()))`;

for (const build of ['web', 'phone'] as const) {
  test(`the documents of an older database move and the database goes, ${build}`, async ({
    page,
  }) => {
    const home = pageOf('home', [
      button(
        'Work in the older version',
        inMain('updateStoreService.createDocument("customer", { name: "Ada" })'),
        piece('DisplayToast', { text: 'Stored' }),
      ),
      button(
        'Sign in',
        piece('ManageDatabase', { username: '"ann"' }),
        piece('DisplayToast', { evalText: names }),
      ),
    ]);
    const project = await serveProject([home], {
      databaseManager,
      actionList: piece('ActionList', { actions: [] }),
    });
    // Lists the entries of the "databases" folder. It rejects while that folder is missing, so it
    // is called only after the first button has stored something.
    const getDatabases = () =>
      page.evaluate(async () => {
        const files = await navigator.storage.getDirectory();
        const found: string[] = [];
        for await (const name of (await files.getDirectoryHandle('databases')).keys()) {
          found.push(name);
        }
        return found;
      });
    await page.goto(project[build]);
    await page.getByText('Work in the older version').click();
    await expect(page.getByText('Stored')).toBeVisible();
    expect(await getDatabases()).toEqual(['Main']);

    await page.getByText('Sign in').click();
    await expect(page.getByText('Ada', { exact: true })).toBeVisible();
    // Comparing the whole list shows both that the new database is there and that the old one is
    // gone. It is polled because the removal may end after the toast appears.
    await expect.poll(getDatabases).toEqual(['TA_maintenance01_PROD_ann']);
    await project.close();
  });
}
