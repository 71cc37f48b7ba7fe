/*
 * Empties the browser's storage under an open page and checks that the user's typed text survives
 * and can be saved afterwards. The list shows what is stored, the form saves to the same database,
 * and a button makes the list read again.
 */
import { expect, test } from '@playwright/test';
import { button, listVisits, page as pageOf, piece, serveProject, visits } from './test-project.ts';

const reload = "transferService.sendDynamicEvent({ type: 'ReloadList', data: {} })";
const home = pageOf('home', [
  listVisits('pageData.document.place'),
  piece('Form', {
    elements: [
      piece('LabelAndTextQuestion', { key: 'place', label: 'Place' }),
      piece('SubmitButton', {
        text: 'Save',
        order: 9,
        actionList: piece('ActionList', {
          actions: [piece('SubmitForm', { type: 'storeDB', database: 'visit' })],
        }),
      }),
    ],
  }),
  button('Read again', piece('ExecuteExpression', { expression: reload })),
]);

for (const build of ['web', 'phone'] as const) {
  // Either everything is deleted or only the files, two cases the page may notice at different
  // moments.
  for (const storageTypes of ['all', 'file_systems']) {
    test(`who empties the storage goes on with what he types, ${storageTypes}, ${build}`, async ({
      page,
    }) => {
      const project = await serveProject([home], visits);
      await page.goto(project[build]);
      await expect(page.getByText('Bakery')).toBeVisible();
      const place = page.getByRole('textbox', { name: 'Place' });
      await place.fill('Garden');
      // Storage is cleared from outside through the browser's debugging protocol, so the page's
      // own code takes no part in it.
      const session = await page.context().newCDPSession(page);
      const { origin } = new URL(page.url());
      await session.send('Storage.clearDataForOrigin', { origin, storageTypes });
      // Where only the files are gone, the first save finds out.
      await page.getByRole('button', { name: 'Save' }).click();
      await expect(page.getByText('The data on this device were deleted')).toBeVisible();
      await expect(page.getByText('Bakery')).toBeHidden();
      await expect(place).toHaveValue('Garden');
      // Saves the kept text once more after the loss was reported; the list then has to read it
      // from storage.
      await page.getByRole('button', { name: 'Save' }).click();
      await page.getByRole('button', { name: 'Read again' }).click();
      await expect(page.getByText('Garden').first()).toBeVisible();
      await project.close();
    });
  }
}
