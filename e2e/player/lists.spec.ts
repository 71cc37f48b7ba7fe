import { type Page, devices, expect, test } from '@playwright/test';
import {
  type Piece,
  type TestProject,
  button,
  page as pageOf,
  piece,
  serveProject,
} from './test-project.ts';

test.use({ ...devices['Pixel 7'] });

const VISITS = 1000;
const migration = {
  id: '1',
  type: 'createTable',
  tableName: 'visit',
  fields: [
    { name: 'place', type: 'TEXT' },
    { name: 'state', type: 'TEXT' },
  ],
};
const execute = (expression: string) => piece('ExecuteExpression', { expression });
const settings = {
  databaseManager: piece('DatabaseManager', { migrations: { 1: migration } }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"worker"' }),
      execute(`updateStoreService.updateDocuments('visit', Array.from({ length: ${VISITS} },
        (_, index) => ({ place: 'Place ' + index, state: 'open' })))`),
    ],
  }),
};
const label = (evalText: string) => piece('Label', { evalText });
const press = (...actions: Piece[]) => piece('PressAction', { type: 'action', actions });

let project: TestProject;

async function open(page: Page, build: 'web' | 'phone', elements: Piece[]): Promise<void> {
  project = await serveProject([pageOf('home', elements)], settings);
  await page.goto(project[build]);
}

test.afterEach(() => project.close());

for (const build of ['web', 'phone'] as const) {
  test(`a button in a row runs once, and its row not at all, ${build}`, async ({ page }) => {
    const note = (text: string) => `(window.runs ??= []).push('${text}')`;
    await open(page, build, [
      piece('ListBasic', {
        database: 'visit',
        tapAction: press(execute(note('row'))),
        elements: [
          label('pageData.document.place'),
          button('Finish', execute(note('button')), execute('rxjs.timer(1000)')),
        ],
      }),
    ]);
    const place = page.getByText('Place 999', { exact: true });
    await place.click();
    const finish = page.getByRole('button', { name: 'Finish' }).first();
    await finish.click();
    await page.waitForTimeout(500);
    // The button says that it is busy, and the test would wait for it.
    await finish.click({ force: true });
    await page.waitForTimeout(250);
    await place.click();
    expect(await page.evaluate('window.runs')).toEqual(['row', 'button', 'row']);
  });

  test(`a value narrows one list until it is read again, ${build}`, async ({ page }) => {
    const list = (id: string) =>
      piece('ListBasic', {
        id,
        height: 300,
        database: 'visit',
        elements: [label('pageData.document.place')],
      });
    const reload = (values: object) =>
      piece('GenerateDynamicData', { dataType: 'ReloadList', ...values });
    await open(page, build, [
      button(
        'Search',
        reload({ listId: 'first', listFilterField: 'place', evalValue: '"place 77%"' }),
      ),
      button('All', reload({ evalValue: '1' })),
      list('first'),
      list('second'),
    ]);
    const rowsOf = (id: string) => page.locator(`#${id} [role=listitem]`);
    await expect(rowsOf('first')).toHaveCount(VISITS);
    await page.getByText('Search').click();
    await expect(rowsOf('first')).toHaveCount(11);
    await expect(rowsOf('second')).toHaveCount(VISITS);
    await page.getByText('All').click();
    await expect(rowsOf('first')).toHaveCount(VISITS);
  });

  test(`a long list stays where it was scrolled to, ${build}`, async ({ page }) => {
    const finish = `updateStoreService.updateDocument({ ...selectedDocument, state: 'done' })`;
    await open(page, build, [
      piece('ListBasic', {
        database: 'visit',
        elements: [
          label('pageData.document.place'),
          label('pageData.document.state'),
          button(
            'Finish',
            execute(finish),
            piece('GenerateDynamicData', { dataType: 'ReloadList', evalValue: '1' }),
          ),
        ],
      }),
    ]);
    const row = page.getByRole('listitem').nth(500);
    await expect(row).toBeAttached();
    expect(await page.getByText('open', { exact: true }).count()).toBeLessThan(100);

    await row.scrollIntoViewIfNeeded();
    const finishButton = row.getByText('Finish');
    await finishButton.focus();
    const getTop = async () => (await row.boundingBox())?.y ?? NaN;
    const top = await getTop();
    await page.keyboard.press('Enter');
    await expect(row.getByText('done')).toBeVisible();
    await expect(finishButton).toBeFocused();
    expect(Math.abs((await getTop()) - top)).toBeLessThan(2);
  });
}
