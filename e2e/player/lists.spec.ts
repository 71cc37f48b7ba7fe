/*
 * Checks lists of 1000 and 5000 rows on a phone-sized screen: which presses reach a row, how a
 * reload narrows or refreshes it, and where it stands after a reload, on the way back or while a
 * finger rests on it. The project fills its own database at the start, and the newest visit stands
 * on top. Most checks compare the position of one row before and after. The web build scrolls the
 * document and the phone build an area of its own, so helpers that scroll handle both.
 */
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
/**
 * The database is opened first, then filled with the visits 'Place 0' to 'Place ' + (visits - 1).
 * As lists show the newest first, row n of 1000 is 'Place ' + (999 - n): row 500 is 'Place 499'.
 */
const createSettings = (visits: number) => ({
  globalCss: { web: barStyle, android: barStyle, ios: barStyle },
  databaseManager: piece('DatabaseManager', { migrations: { 1: migration } }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"worker"' }),
      execute(`updateStoreService.updateDocuments('visit', Array.from({ length: ${visits} },
        (_, index) => ({ place: 'Place ' + index, state: 'open' })))`),
    ],
  }),
});
const label = (evalText: string) => piece('Label', { evalText });
const press = (...actions: Piece[]) => piece('PressAction', { type: 'action', actions });

let project: TestProject;

/**
 * For tests that do with 1000 visits; those with 5000 serve their project themselves. The elements
 * become the home page. The project goes into the shared variable, from which it is closed after
 * the test.
 */
async function open(
  page: Page,
  build: 'web' | 'phone',
  elements: Piece[],
  ...pages: Piece[]
): Promise<void> {
  project = await serveProject([pageOf('home', elements), ...pages], createSettings(VISITS));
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
    // About 750 ms after the first press on 'Finish', its run of 1000 ms is still going. The
    // forced second press must have added nothing, neither a 'button' nor a 'row', while a press
    // on the row itself counts again: 'row', 'button', 'row'.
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
    // A reload with a listId is meant for that list alone, one without it for both. Without a
    // filter field it shows all rows again.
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
    // The list is first moved to its end, where the browser stops however large the number is.
    // Otherwise the check below, that the first row is in view after the search, would prove
    // nothing.
    if (build === 'phone') {
      await page.locator('.list-view#first').evaluate((view) => view.scrollTo(0, 1e6));
    }
    await page.getByText('Search').click();
    // The pattern ignores case and matches 'Place 77' and 'Place 770' to 'Place 779', which makes
    // 11.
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
    // All 1000 rows are attached, as row 500 shows, but the content of those far away is not built
    // yet, so few of them say 'open'.
    expect(await page.getByText('open', { exact: true }).count()).toBeLessThan(100);

    await row.scrollIntoViewIfNeeded();
    const finishButton = row.getByText('Finish');
    await finishButton.focus();
    // A row without a box gives NaN, and a comparison with NaN fails, so a vanished row can't pass
    // for one that has not moved.
    const getTop = async () => (await row.boundingBox())?.y ?? NaN;
    const top = await getTop();
    await page.keyboard.press('Enter');
    await expect(row.getByText('done')).toBeVisible();
    // The reload must keep the button that was pressed, or one in its place must get the focus.
    // Without that, whoever uses the keyboard would lose his place in the list.
    await expect(finishButton).toBeFocused();
    expect(Math.abs((await getTop()) - top)).toBeLessThan(2);
  });

  test(`a long list is where it was left on the way back, ${build}`, async ({ page }) => {
    // Each text gets 0 to 69 extra words, depending on the row's id, so rows differ in height. A
    // position worked out from one height for all rows would miss the mark.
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
    // Both the application's own button and the browser's way back have to lead to the same spot,
    // to the pixel.
    for (const goBack of [() => page.getByText('Back').click(), () => page.goBack()]) {
      await row.click();
      await expect(page.getByText('Back')).toBeInViewport();
      await goBack();
      await expect(row).toBeInViewport();
      await expect.poll(getTop).toBe(top);
    }

    // From then on the user scrolls as ever.
    await page.mouse.wheel(0, -300);
    // The wheel moves the content down by 300 pixels. Were the old position still being restored,
    // the row would jump back to top.
    await expect.poll(getTop).toBe(top + 300);
    await row.click();
    await page.getByText('Other visits').click();
    // The link opens the list as a new page and not as a way back, so it has to begin at its top,
    // although the same route was left further down before.
    await expect(page.getByText('Line 0', { exact: true })).toBeInViewport();
    await expect(row).toBeAttached();
    await expect(row).not.toBeInViewport();
  });
}

/** Runs in the browser: scrolls the rows to a part of their whole height. */
function scrollRows(part: number): void {
  // On the phone the rows have a scroll area of their own; without one, the document scrolls. The
  // browser cuts off what is beyond the end, so a part of 1 leads to the last row.
  const area = document.querySelector('.list-view') ?? document.documentElement;
  area.scrollTop = part * area.scrollHeight;
}

for (const build of ['web', 'phone'] as const) {
  test(`a list of 5000 rows has those in the page that are near, ${build}`, async ({ page }) => {
    const bars = [
      button('All', piece('GenerateDynamicData', { dataType: 'ReloadList', evalValue: '""' })),
      button(
        'One',
        piece('GenerateDynamicData', {
          dataType: 'ReloadList',
          listFilterField: 'place',
          evalValue: '"Place 4000"',
        }),
      ),
      button(
        'Add',
        execute(`updateStoreService.createDocument('visit', { place: 'New' })`),
        piece('GenerateDynamicData', { dataType: 'ReloadList', queueOrder: 1 }),
      ),
    ];
    const list = piece('ListBasic', {
      database: 'visit',
      tapAction: press(piece('Link', { route: 'visit' })),
      elements: [label('pageData.document.place'), button('Note')],
    });
    project = await serveProject(
      [
        pageOf('home', [piece('GroupContainer', { id: 'bar', elements: bars }), list]),
        pageOf('visit', [button('Back', piece('Link', { type: 'HistoryPage' }))]),
      ],
      createSettings(5000),
    );
    await page.goto(project[build]);
    const rows = page.getByRole('listitem');
    // The text must begin with the place and go on with white space. So 'Place 4' does not find
    // 'Place 400', and the text of the row's button may follow.
    const rowOf = (place: string) => rows.filter({ hasText: new RegExp(`^\\s*${place}\\s`) });
    await expect(rowOf('Place 4999')).toBeInViewport();
    expect(await rows.count()).toBeLessThan(400);

    await page.evaluate(scrollRows, 1);
    await expect(rowOf('Place 0')).toBeInViewport();
    await expect(rowOf('Place 4999')).toHaveCount(0);

    // The way back leads to the row that was pressed, also when others have come since.
    await page.evaluate(scrollRows, 0.5);
    await expect(rows.locator('visible=true').first()).toBeAttached();
    // Asks the browser which row lies in the middle of the screen and answers its text without
    // that of the button. Rows are built only after scrolling, so there may be none at first, and
    // the caller has to poll.
    const findRow = () =>
      page.evaluate(
        () =>
          document
            .elementFromPoint(100, innerHeight / 2)
            ?.closest('[role=listitem]')
            ?.textContent.trim()
            .split(' Note')[0],
      );
    await expect.poll(findRow).toMatch(/Place/);
    const place = /Place \d+/.exec((await findRow())!)![0];
    const getTop = async () => Math.round((await rowOf(place).boundingBox())?.y ?? NaN);
    const top = await getTop();
    // The tap goes to the corner of the row, as one in the middle could meet the 'Note' button.
    await rowOf(place).tap({ position: { x: 5, y: 5 } });
    await page.getByText('Back').tap();
    await expect.poll(async () => Math.abs((await getTop()) - top)).toBeLessThan(2);

    // What has the focus stays, wherever the page is scrolled.
    const note = rowOf(place).getByText('Note');
    await note.focus();
    // The focused row is now thousands of rows away from what is in view. Were it taken out of the
    // page like its neighbours, the focus would be lost with it.
    await page.evaluate(scrollRows, 0);
    await expect(rowOf('Place 4999')).toBeInViewport();
    await expect(note).toBeFocused();

    await page.getByText('One').tap();
    await expect(rows).toHaveCount(1);
    await page.getByText('All').tap();
    await expect(rowOf('Place 4999')).toBeInViewport();
    await page.getByText('Add').tap();
    // The new visit stands on top, and the reload that shows it is queued after its creation. The
    // number of rows in the page must stay small after the reloads, too.
    await expect(rowOf('New')).toBeInViewport();
    expect(await rows.count()).toBeLessThan(400);
  });
}

/** Holds a finger on a place until something is done. */
async function hold(page: Page, { x, y }: { x: number; y: number }, work: () => Promise<unknown>) {
  const session = await page.context().newCDPSession(page);
  const touch = (type: 'touchStart' | 'touchEnd', touchPoints: { x: number; y: number }[]) =>
    session.send('Input.dispatchTouchEvent', { type, touchPoints });
  // A touch without any movement in between, so it can become a tap or, if the work takes long
  // enough, a long press. At touchEnd the list is empty because no finger is left on the screen.
  await touch('touchStart', [{ x, y }]);
  await work();
  await touch('touchEnd', []);
}

for (const build of ['web', 'phone'] as const) {
  test(`a press on one of 5000 rows is meant for it, whatever is read meanwhile, ${build}`, async ({
    page,
  }) => {
    const note = (list: string) => execute(`window.${list} = selectedDocument.place`);
    // A new row stands above the others, and moves them down.
    const read = `updateStoreService.createDocument('visit', { place: 'New' }).subscribe(() => {
      transferService.sendDynamicEvent({ type: 'ReloadList', data: {} });
      window.readings = (window.readings ?? 0) + 1;
    })`;
    // The services can be reached from expressions of the project only. 'Prepare' therefore starts
    // a timer that looks every 20 ms whether the test has set window.isReadWanted. The flag is
    // cleared before reading, so one request leads to one reading.
    project = await serveProject(
      [
        pageOf('home', [
          button(
            'Prepare',
            execute(`rxjs.interval(20).subscribe(() => {
              if (window.isReadWanted) {
                window.isReadWanted = false;
                ${read};
              }
            })`),
          ),
          piece('ListBasic', {
            database: 'visit',
            tapAction: press(note('tapped')),
            longPressAction: piece('PressAction', {
              type: 'dialog',
              dialogText: 'what now',
              dialogChoices: [
                piece('DialogChoice', {
                  label: 'call',
                  actionList: piece('ActionList', { actions: [note('chosen')] }),
                }),
              ],
            }),
            elements: [label('pageData.document.place')],
          }),
        ]),
      ],
      createSettings(5000),
    );
    await page.goto(project[build]);
    await page.getByText('Prepare').tap();
    await page.evaluate(scrollRows, 0.5);
    const findRow = () =>
      page.evaluate(() => {
        // The answer holds the row's place and a point at half its height, so a finger put there
        // does not rest on the border between two rows.
        const row = document.elementFromPoint(100, 400)?.closest('[role=listitem]');
        const { top = 0, height = 0 } = row?.getBoundingClientRect() ?? {};
        const place = /Place \d+/.exec(row?.textContent ?? '')?.[0];
        return { place, x: 100, y: top + height / 2 };
      });
    await expect.poll(async () => (await findRow()).place).toBeTruthy();
    const countReadings = () => page.evaluate('window.readings ?? 0');
    // Sets the flag and waits until the counter has gone up by one. By then the visit has been
    // created and the lists have been told to reload. It must not be called twice at a time, as
    // both calls would wait for the same number.
    const readAgain = async () => {
      const readings = Number(await countReadings());
      await page.evaluate('window.isReadWanted = true');
      await expect.poll(countReadings).toBe(readings + 1);
    };

    const row = await findRow();
    await hold(page, row, readAgain);
    // While the finger was down, a new row pushed the others down, so another one may lie under it
    // when it is lifted. What counts is the row that was touched first.
    await expect.poll(() => page.evaluate('window.tapped')).toBe(row.place);

    // The reading has moved the rows, so the row under the point has to be looked up again.
    const next = await findRow();
    await hold(page, next, async () => {
      await readAgain();
      // The finger stays down until the long press has opened its dialog. getByText ignores case,
      // so it finds 'what now' as well.
      await expect(page.getByText('What now')).toBeVisible();
    });
    await page.getByText('Call').tap();
    await expect.poll(() => page.evaluate('window.chosen')).toBe(next.place);
  });
}

test('on a phone, a list scrolls inside its cell of a grid', async ({ page }) => {
  const place = (row: string) => ({ row, col: '0' });
  // The grid is 300 high: the lower row takes 50 for the label, the upper one what is left for the
  // list. With the last visit, 'Place 0', scrolled into view, 'Below' must still be visible, so
  // the list has moved inside its cell and has not pushed the label away.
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
