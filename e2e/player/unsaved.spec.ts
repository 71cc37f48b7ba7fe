/*
 * Checks that a visitor is asked before typed text is dropped, and that text outlives a forced
 * reload of the page. The project stores one visit, shows it in a list and opens it in a form
 * whose Save button stores and then steps back in the history. One test walks the ways back with
 * and without changes, the other breaks the browser's IndexedDB under an open page. Both end by
 * opening the visit again to see what was really stored.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { button, listVisits, page as pageOf, piece, serveProject, visits } from './test-project.ts';
import type { TestProject } from './test-project.ts';

/**
 * Save passes 1 so that the step back follows the storing; the Back button has nothing to wait for
 * and keeps 0.
 */
const goBack = (queueOrder = 0) => piece('Link', { type: 'HistoryPage', queueOrder });
const save = piece('SubmitForm', { type: 'storeDB', database: 'visit' });
const form = piece('Form', {
  elements: [
    piece('LabelAndTextQuestion', { order: 0, key: 'remark', label: 'Remarks' }),
    piece('SubmitButton', {
      order: 1,
      text: 'Save',
      actionList: piece('ActionList', { actions: [save, goBack(1)] }),
    }),
  ],
});
const pages = [
  pageOf('home', [listVisits('pageData.document.place')]),
  pageOf('visit', [form, button('Back', goBack())]),
];

let project: TestProject;
/** The visit is stored at the first start only. */
const launch = piece('ActionList', {
  actions: [
    piece('ManageDatabase', { username: '"worker"' }),
    piece('CheckCondition', {
      id: 'known',
      type: 'documentExist',
      databaseName: 'visit',
      queueOrder: 1,
    }),
    piece('ExecuteExpression', {
      queueOrder: 2,
      expression: "updateStoreService.updateDocuments('visit', [{ place: 'Bakery' }])",
      executionConditions: [
        piece('ExecutionCondition', {
          type: 'resultWithIdHasResult',
          actionId: 'known',
          result: 'error',
        }),
      ],
    }),
  ],
});
test.beforeAll(
  async () => (project = await serveProject(pages, { ...visits, actionList: launch })),
);
test.afterAll(() => project.close());

/** Closes the storage of files and settings as Safari does: only a page that is loaded anew can open it again. */
async function endStorage(page: Page): Promise<void> {
  await page.evaluate(() => {
    // Taken before the prototype is changed, since the replacement below still needs the real
    // function.
    const open = indexedDB.open.bind(indexedDB);
    IDBFactory.prototype.open = () => {
      // Raises the database to version 2, so that the request for version 1 fails with a version
      // error. Whatever name the page asks for, it gets that failure until a reload brings a fresh
      // prototype.
      open('other', 2);
      return open('other', 1);
    };
  });
  // The replaced function stops new connections only. Clearing the origin's data from outside also
  // takes away what the page has already opened. Such a session exists in Chromium browsers only.
  const session = await page.context().newCDPSession(page);
  const { origin } = new URL(page.url());
  await session.send('Storage.clearDataForOrigin', { origin, storageTypes: 'indexeddb' });
}

for (const build of ['web', 'phone'] as const) {
  test(`nobody loses what he typed by a way back, ${build}`, async ({ page }) => {
    const list = page.getByText('Bakery');
    const remarks = page.getByRole('textbox', { name: 'Remarks' });
    const question = page.getByRole('alertdialog').getByText('Leave without saving?');
    const goBack = () => page.evaluate(() => history.back());
    const openVisit = () => page.getByText('Bakery').click();
    await page.goto(project[build]);
    await openVisit();
    await expect(remarks).toBeVisible();
    // Nothing was typed yet, so the list has to appear without a question.
    await goBack();
    await expect(list).toBeVisible();

    await openVisit();
    await remarks.fill('Ring twice.');
    await goBack();
    await expect(page.getByRole('button', { name: 'Stay' })).toBeFocused();
    // Enter reaches "Stay" by the focus alone, so a hasty key press keeps the text.
    await page.keyboard.press('Enter');
    await expect(question).toHaveCount(0);
    // Another step back is no answer.
    await goBack();
    await expect(question).toBeVisible();
    // A step back while the question is open closes the question and leaves both page and text as
    // they were.
    await goBack();
    await expect(question).toHaveCount(0);
    await expect(remarks).toHaveValue('Ring twice.');
    if (build === 'web') {
      await page.getByRole('button', { name: 'Back' }).click();
      await page.getByRole('button', { name: 'Stay' }).click();
    }
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(list).toBeVisible();

    await openVisit();
    await expect(remarks).toHaveValue('Ring twice.');
    // Emptying a field is a change as well. Leaving drops it, and the stored text is there again.
    await remarks.fill('');
    await goBack();
    await page.getByRole('button', { name: 'Leave' }).click();
    await expect(list).toBeVisible();
    await openVisit();
    await expect(remarks).toHaveValue('Ring twice.');
  });
  test(`a page that has lost its storage is loaded anew, and no answer is lost, ${build}`, async ({
    page,
  }) => {
    const remarks = page.getByRole('textbox', { name: 'Remarks' });
    const openVisit = () => page.getByText('Bakery').click();
    await page.goto(project[build]);
    await openVisit();
    await remarks.fill('Bring a ladder.');
    await page.waitForLoadState('networkidle');
    await endStorage(page);
    await page.getByRole('button', { name: 'Stay' }).click();
    // Listens before the click, because the reload could otherwise be over before anybody waits
    // for it.
    const reload = page.waitForEvent('load');
    await page.getByRole('button', { name: 'Save' }).click();
    await reload;
    await openVisit();
    await expect(remarks).toHaveValue('Bring a ladder.');
  });
}
