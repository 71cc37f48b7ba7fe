import { devices, expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { button, link, page as pageOf, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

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
/** A bar that stays in view. */
const barStyle = '#bar { position: sticky; top: 0; }';
const settings = {
  globalCss: { web: barStyle, android: barStyle, ios: barStyle },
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

async function open(
  page: Page,
  build: 'web' | 'phone',
  elements: Piece[],
  ...pages: Piece[]
): Promise<void> {
  project = await serveProject([pageOf('home', elements), ...pages], settings);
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
    if (build === 'phone') {
      await page.locator('.list-view#first').evaluate((view) => view.scrollTo(0, 1e6));
    }
    await page.getByText('Search').click();
    await expect(rowsOf('first')).toHaveCount(11);
    await expect(rowsOf('first').first()).toBeInViewport();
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

  test(`a long list is where it was left on the way back, ${build}`, async ({ page }) => {
    const notes = `' note'.repeat(pageData.document.xxx_id % 70)`;
    const lines = Array.from({ length: 40 }, (_, line) => label(`'Line ${line}'`));
    await open(
      page,
      build,
      [link('Visits', 'visits')],
      pageOf('visits', [
        piece('Label', { id: 'bar', text: 'Today' }),
        ...lines,
        piece('ListBasic', {
          database: 'visit',
          tapAction: press(piece('Link', { route: 'visit' })),
          elements: [label(`pageData.document.place + ${notes}`)],
        }),
      ]),
      pageOf('visit', [
        button('Back', piece('Link', { type: 'HistoryPage' })),
        ...lines,
        link('Other visits', 'visits'),
      ]),
    );
    const row = page.getByRole('listitem').nth(500);
    const getTop = async () => Math.round((await row.boundingBox())?.y ?? NaN);

    await page.getByText('Visits').click();
    await row.scrollIntoViewIfNeeded();
    await expect(row).toContainText('Place 499');
    // The rows above have grown when they were built.
    await row.click({ trial: true });
    const top = await getTop();
    for (const goBack of [() => page.getByText('Back').click(), () => page.goBack()]) {
      await row.click();
      await expect(page.getByText('Back')).toBeInViewport();
      await goBack();
      await expect(row).toBeInViewport();
      await expect.poll(getTop).toBe(top);
    }

    // From then on the user scrolls as ever.
    await page.mouse.wheel(0, -300);
    await expect.poll(getTop).toBe(top + 300);
    await row.click();
    await page.getByText('Other visits').click();
    await expect(page.getByText('Line 0', { exact: true })).toBeInViewport();
    await expect(row).toBeAttached();
    await expect(row).not.toBeInViewport();
  });
}

test('on a phone, a list scrolls inside its cell of a grid', async ({ page }) => {
  const place = (row: string) => ({ row, col: '0' });
  await open(page, 'phone', [
    piece('GridContainer', {
      rows: '*,50',
      height: '300',
      elements: [
        piece('ListBasic', {
          ...place('0'),
          database: 'visit',
          height: '',
          elements: [label('pageData.document.place')],
        }),
        piece('Label', { ...place('1'), text: 'Below' }),
      ],
    }),
  ]);
  await page.getByRole('listitem').last().scrollIntoViewIfNeeded();
  await expect(page.getByText('Place 0')).toBeInViewport();
  await expect(page.getByText('Below')).toBeInViewport();
});
