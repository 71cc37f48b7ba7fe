/*
 * Changes a database through the migrations of the designer and follows the result on a phone with
 * older data, on a new phone and in the back end. The application is made of buttons: some create
 * documents, some show rows in a toast, and one exchanges the tables. A second test gives the
 * simulator three synchronisations, two of which must fail with a useful reason.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { button, page as pageOf, piece, serveProject } from '../player/test-project.ts';
import { launch, push } from './designer-page.ts';

test.use({ viewport: { width: 1440, height: 900 } });
test.slow();

const execute = (expression: string) => piece('ExecuteExpression', { expression });
/**
 * The toast shows one value for each row that passes the filter, joined by commas. The filter and
 * the value are written as code about "row" and are put into the expression as they stand.
 */
const show = (name: string, table: string, filter: string, value: string) =>
  button(
    name,
    piece('DisplayToast', {
      evalText: `accessStoreService.getAllDocumentForTable("${table}").pipe(
        rxjsOperators.map((rows) => rows.filter((row) => ${filter}).map((row) => ${value}).join()))`,
    }),
  );
const syncTable = (name: string) =>
  piece('SyncTable', {
    name,
    pullSuffix: `${name}/documents`,
    postSuffix: name,
    putSuffix: `${name}/`,
  });
const exchange = piece('Synchronization', {
  username: "''",
  password: "''",
  tables: [syncTable('customer'), syncTable('audit')],
});
/**
 * Customers shows phone, mobile and zone together, so the same button serves before and after the
 * change. At first only the phone is set and "12" is seen; later the phone is gone, mobile holds
 * 12 and zone holds North, which reads "12 North". Spaces left by missing values do not matter to
 * the text search.
 */
const home = pageOf('home', [
  button(
    'Meet',
    execute('updateStoreService.createDocument("customer", { name: "Ada", phone: "12" })'),
  ),
  button('Check', execute('updateStoreService.createDocument("audit", { result: "good" })')),
  show(
    'Customers',
    'customer',
    'row.name === "Ada"',
    '[row.phone, row.mobile, row.zone].join(" ")',
  ),
  show('Audits', 'audit', 'true', 'row.result'),
  button('Exchange', exchange, piece('DisplayToast', { text: 'Exchanged', queueOrder: 1 })),
]);
test('a database grows by hand, on devices with data, new ones and the back end', async ({
  page,
  browser,
}) => {
  const project = await serveProject([home], undefined, {
    configDisplay: true,
    defaultProjectTag: 'DEV',
  });
  // Each device has a storage of its own, so the second one starts without the data of the first.
  const device = async (): Promise<Page> => {
    const phone = await (await browser.newContext()).newPage();
    await phone.goto(project.phone);
    return phone;
  };
  const press = async (phone: Page, name: string, answer?: string) => {
    await phone.getByRole('button', { name }).click();
    // Without an answer to wait for, the press returns at once.
    if (answer) {
      await expect(phone.getByText(answer, { exact: true })).toBeVisible();
    }
  };
  // The customer is created before there is any migration, so its row has to be carried over
  // later.
  const older = await device();
  await press(older, 'Meet');
  await press(older, 'Customers', '12');

  await launch(page, project);
  await page.getByRole('tab', { name: 'Config globale' }).click();
  await page.getByText('Base de données').click();
  const field = (name: string) => page.getByLabel(name, { exact: true });
  const addMigration = async (type?: string, table?: string) => {
    // Their names tell the second.
    await page.waitForTimeout(1000);
    await page.getByRole('button', { name: 'Ajouter une migration' }).click();
    // The type may be left out, which the first refusal below needs.
    if (type) {
      await field('Type de migration').selectOption(type);
    }
    if (table) {
      await field('Table impactée').fill(table);
    }
  };
  const save = () => page.getByRole('button', { name: 'Enregistrer configuration' }).click();
  const refused = (reason: string) =>
    expect(page.getByText('une migration échoue').filter({ hasText: reason })).toBeVisible();

  // A migration without a type must be refused with a reason, not saved.
  await addMigration();
  await save();
  await refused('choisissez son type');
  await field('Type de migration').selectOption('Création de table');
  await field('Table impactée').fill('audit');
  await page.getByRole('button', { name: 'Ajouter un champ' }).click();
  // A column name with spaces is refused too, and the message quotes it.
  await field('Nom').fill('date de visite');
  await save();
  await refused('"date de visite"');
  // When the name "api_id" is left, the type becomes a whole number without being chosen.
  await field('Nom').fill('api_id');
  await field('Nom').press('Tab');
  await expect(field('Type de données').locator(':checked')).toHaveText('Entier');
  await page.getByRole('button', { name: 'Ajouter un champ' }).click();
  // Each added field has the same labels, so the last one is the new one.
  await field('Nom').last().fill('result');
  await page.getByRole('button', { name: 'Ajouter un champ' }).click();
  await field('Nom').last().fill('customer');
  await field('Type de données').last().selectOption('Relation');
  await field('Base de donnée liée').selectOption('customer');

  // From here "Nom" is filled without taking the last one. Playwright then insists on a single
  // match, so the fields of the earlier migrations must no longer be on the page.
  await addMigration('Ajout de colonne', 'customer');
  await field('Nom').fill('zone');
  await addMigration('Modification de colonne', 'customer');
  await field('Ancien nom').fill('phone');
  await field('Nom').fill('mobile');
  await addMigration('Requête SQL');
  // The table is called "customer", so this statement fails when it is tried, and the reason comes
  // from the database itself.
  await field('SQL').fill("UPDATE customers SET zone = 'North'");
  await save();
  await refused('no such table: customers');
  await field('SQL').fill("UPDATE customer SET zone = 'North'");
  await save();
  // The four migrations were saved together and make one commit.
  await expect(page.getByRole('button', { name: '1 commit(s) en attente' })).toBeVisible();
  // The back end gets the new table and columns before the phones do, so their exchange finds them
  // there.
  await page.getByRole('button', { name: 'Update back' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect(page.getByText('Mise à jour effectuée')).toBeVisible();
  await push(page, 'Customers are audited');

  // The row made at the start must have kept its 12 under the new name and got the zone from the
  // SQL statement.
  await older.reload();
  await press(older, 'Customers', '12 North');
  await press(older, 'Check');
  await press(older, 'Exchange', 'Exchanged');
  // The new phone gets the rows only by its exchange. It shows that the customer and the audit of
  // the older one have reached the back end.
  const newer = await device();
  await press(newer, 'Exchange', 'Exchanged');
  await press(newer, 'Customers', '12 North');
  await press(newer, 'Audits', 'good');
  await Promise.all([older, newer].map((phone) => phone.context().close()));
  await project.close();
});

test('a synchronisation that cannot work says why beside the application', async ({ page }) => {
  const synchronise = (name: string, settings: object) =>
    button(
      name,
      piece('Synchronization', {
        username: "''",
        password: "''",
        tables: [piece('SyncTable', { name: 'visit', ...settings })],
      }),
    );
  // The settings differ only in the address to pull from: none at all, one with a misspelt table,
  // and the right one.
  const attempts = [
    synchronise('Nowhere', {}),
    synchronise('Elsewhere', { pullSuffix: 'visits/documents' }),
    synchronise('Works', { pullSuffix: 'visit/documents' }),
  ];
  const project = await serveProject([pageOf('home', attempts)], undefined, {
    configDisplay: true,
    defaultProjectTag: 'DEV',
  });
  await launch(page, project, 'dev');
  const application = page.locator('#app-emulator');
  await application.getByRole('button', { name: 'Nowhere' }).click();
  await expect(page.getByRole('alert')).toContainText('No pull url defined for table visit');
  await application.getByRole('button', { name: 'Elsewhere' }).click();
  // An unknown address is answered with 404, and the message also points to "Update back".
  await expect(page.getByRole('alert')).toContainText(/404 Not Found.*Update back/);
  await application.getByRole('button', { name: 'Works' }).click();
  // A synchronisation that works takes away the alert of the one before.
  await expect(page.getByRole('alert')).toBeHidden();
  await project.close();
});
