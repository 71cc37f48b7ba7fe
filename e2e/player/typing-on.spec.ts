/*
 * Checks that text typed while a run of actions is still busy survives, in the web and the phone
 * build. Save on the visit page stores a visit, exchanges it with the back end and then goes home,
 * while the diary saves by itself after a change. Each test first holds back the requests of the
 * exchange, so that the run stops between storing and going on. What is stored then shows in the
 * list on the home page.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import {
  exchangeVisits,
  link,
  listVisits,
  page as pageOf,
  piece,
  serveProject,
} from './test-project.ts';
import type { TestProject } from './test-project.ts';

const save = piece('SubmitForm', { type: 'storeDB', database: 'visit' });
/**
 * The exchange stands after storing and before the way home (1 before 2), so a held back end stops
 * the run when the answers are already written.
 */
const exchange = { ...exchangeVisits, object: { ...exchangeVisits.object, queueOrder: 1 } };
const home = piece('Link', { route: 'home', queueOrder: 2 });
const pages = [
  pageOf('home', [
    link('New visit', 'visit'),
    link('Diary', 'diary'),
    listVisits('pageData.document.remark'),
  ]),
  pageOf('visit', [
    piece('Form', {
      elements: [
        piece('LabelAndTextQuestion', { order: 0, key: 'remark', label: 'Remark' }),
        piece('SubmitButton', {
          order: 1,
          text: 'Save',
          actionList: piece('ActionList', { actions: [save, exchange, home] }),
        }),
      ],
    }),
    link('Home', 'home'),
  ]),
  pageOf('diary', [
    piece('Form', {
      elements: [piece('LabelAndTextQuestion', { key: 'remark', label: 'Remark' })],
      executeActionsOnValueChange: true,
      valueChangeDebouceTime: 100,
      actionList: piece('ActionList', { actions: [save, exchange] }),
    }),
  ]),
];

let project: TestProject;
test.beforeAll(async () => (project = await serveProject(pages)));
test.afterAll(() => project.close());

/** Has the back end wait for the answer that this gives. */
async function holdBackEnd(page: Page): Promise<() => void> {
  let answer = (): void => undefined;
  // The promise hands out its own resolve function. Once that was called, the promise stays
  // resolved and later requests pass at once, which the second Save of the first test needs.
  const held = new Promise<void>((resolve) => (answer = resolve));
  await page.route('**/visit/documents*', (route) => held.then(() => route.continue()));
  return answer;
}

for (const build of ['web', 'phone'] as const) {
  test(`what is typed while a run goes on is not lost with the page, ${build}`, async ({
    page,
  }) => {
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    const remark = page.getByRole('textbox', { name: 'Remark' });
    // The match is exact because "Ring" is also part of "Ring twice", and both visits have to be
    // found apart.
    const isStored = (text: string) =>
      expect(page.getByRole('listitem').getByText(text, { exact: true })).toBeVisible();
    await page.goto(project[build]);
    const answer = await holdBackEnd(page);

    // The run leads away itself.
    await press('New visit');
    await remark.fill('Ring');
    await press('Save');
    await remark.fill('Ring twice');
    // Only now can the run reach its link home. The field has changed since Save, so the page asks
    // instead of leaving.
    answer();
    await press('Stay');
    await expect(remark).toHaveValue('Ring twice');
    await press('Save');
    await isStored('Ring');
    await isStored('Ring twice');
  });

  test(`nobody waits for a run that has written his answers, ${build}`, async ({ page }) => {
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    await page.goto(project[build]);
    // The answer function is dropped, so the exchange hangs until the test ends.
    await holdBackEnd(page);
    await press('New visit');
    await page.getByRole('textbox', { name: 'Remark' }).fill('Gate');
    await press('Save');
    await press('Home');
    await expect(page.getByRole('listitem').getByText('Gate')).toBeVisible();
  });

  test(`a form that saves by itself goes on doing so while its exchange hangs, ${build}`, async ({
    page,
  }) => {
    await page.goto(project[build]);
    await holdBackEnd(page);
    const openDiary = () => page.getByRole('button', { name: 'Diary' }).click();
    const remark = page.getByRole('textbox', { name: 'Remark' });
    await openDiary();
    // Whoever only looks leaves nothing.
    await expect(remark).toBeVisible();
    // Longer than the 100 ms after which the form saves, so an empty entry would have been stored
    // by now.
    await page.waitForTimeout(500);
    await page.reload();
    await openDiary();
    await remark.fill('Ring');
    await page.waitForTimeout(500);
    await remark.fill('Ring twice');
    await page.waitForTimeout(500);
    await page.reload();
    // The array fixes the number of entries, too: the second save has to change the first entry
    // rather than add one.
    await expect(page.getByRole('listitem')).toHaveText(['Ring twice']);
  });
}
