/*
 * Fills in questions for dates, times, choices, repeated rows and text, and checks that the stored
 * answers are what was entered. In the shared project one visit is written at the start; pressing
 * it in the list opens it in the form, and saving leads back to the list. The list shows the
 * stored values as JSON, so tests compare what was written and not just what the fields show. The
 * iPhone and long-answer tests serve a small form of their own instead, after changing how the
 * browser behaves.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { createRequire } from 'node:module';
import { listVisits, page as pageOf, piece, serveProject, visitFlow } from './test-project.ts';
import type { TestProject } from './test-project.ts';

/**
 * An ES module has no require of its own, so one is made from this module's address to find the
 * script, which is later put into the page by its path.
 */
const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

const columns = { day: 'TEXT', hour: 'TEXT', checks: 'JSON', parts: 'JSON' } as const;
const fields = Object.entries(columns).map(([name, type]) => ({ name, type }));
/**
 * Indexes start at 0 and the options at 1, so index 11 is shown as Check 12 and has the value 12.
 */
const options = [...Array(20).keys()].map((index) =>
  piece('DDStaticOption', { display: `Check ${index + 1}`, value: index + 1 }),
);
const part = piece('DropdownQuestion', {
  key: 'part',
  label: 'Part',
  options: ['Filter', 'Valve'].map((value) => piece('DDStaticOption', { display: value, value })),
});
const visitForm = piece('Form', {
  elements: [
    piece('DatePickerQuestion', { order: 0, key: 'day', label: 'Day', saveFormat: 'dd/mm/yyyy' }),
    piece('TimePickerQuestion', { order: 1, key: 'hour', label: 'Hour', required: true }),
    piece('DropdownQuestion', {
      order: 2,
      key: 'checks',
      label: 'Checks',
      multiple: true,
      filtered: true,
      options,
    }),
    piece('Collection', {
      order: 3,
      key: 'parts',
      elements: [part],
      addButton: true,
      addButtonText: 'Add',
      removeButton: true,
      removeButtonText: 'Remove',
    }),
    piece('SubmitButton', {
      order: 4,
      text: 'Save',
      actionList: piece('ActionList', {
        actions: [
          piece('SubmitForm', { type: 'storeDB', database: 'visit' }),
          piece('Link', { type: 'HistoryPage', queueOrder: 1 }),
        ],
      }),
    }),
  ],
});
/** One visit in a list, which opens in the form. */
const pages = [
  pageOf('home', [
    listVisits(
      'JSON.stringify(["day", "hour", "checks", "parts"].map((key) => pageData.document[key]))',
    ),
  ]),
  pageOf('visit', [visitForm]),
];
/**
 * The stored day is 5 March, written in the form's dd/mm/yyyy. The hour has no leading zero, so a
 * test can see whether saving turns 7:05 into 07:05.
 */
const settings = {
  databaseManager: piece('DatabaseManager', {
    migrations: { 1: { id: '1', type: 'createTable', tableName: 'visit', fields } },
  }),
  actionList: piece('ActionList', {
    actions: [
      piece('ManageDatabase', { username: '"worker"' }),
      piece('ExecuteExpression', {
        expression: `updateStoreService.updateDocuments('visit', [{ day: '05/03/2024', hour: '7:05' }])`,
      }),
    ],
  }),
  ...visitFlow,
};

let project: TestProject;
test.afterEach(() => project.close());

const save = (page: Page) => page.getByRole('button', { name: 'Save' }).click();

for (const build of ['web', 'phone'] as const) {
  // One zone is behind UTC and the other ahead, so a day converted by way of UTC could slip to its
  // neighbour in one of them. The second round opens what the first one saved, where such a shift
  // would show in the date field.
  for (const timezoneId of ['America/New_York', 'Pacific/Auckland']) {
    test.describe(timezoneId, () => {
      test.use({ timezoneId });

      test(`a day stays the same however often its form is saved, ${build}`, async ({ page }) => {
        project = await serveProject(pages, settings);
        await page.goto(project[build]);
        for (let round = 0; round < 2; round++) {
          await page.getByRole('listitem').click();
          await expect(page.getByLabel('Day')).toHaveValue('2024-03-05');
          await save(page);
          await expect(page.getByRole('listitem')).toContainText('["05/03/2024","7:05"');
        }
      });
    });
  }

  test(`several choices and rows are kept, whatever was searched, ${build}`, async ({ page }) => {
    project = await serveProject(pages, settings);
    await page.goto(project[build]);
    await page.getByRole('listitem').click();
    // In the phone build the choices are behind a button and are confirmed with OK, while the web
    // build shows the boxes on the page.
    const tick = async (...names: string[]) => {
      if (build === 'phone') {
        await page.getByRole('button', { name: 'Checks' }).click();
      }
      for (const name of names) {
        // Without the exact match, Check 1 would also find Check 10 to Check 19.
        await page.getByRole('checkbox', { name, exact: true }).check();
      }
      if (build === 'phone') {
        await page.getByRole('button', { name: 'OK' }).click();
      }
    };
    await tick('Check 1', 'Check 12');
    // "Check 7" contains "k 7" and "Check 17" doesn't. Choices 1 and 12 don't match the search but
    // must stay, and 7 is added behind them, which gives [1,12,7].
    await page.getByRole('textbox', { name: 'search' }).fill('k 7');
    await tick('Check 7');
    for (const name of ['Filter', 'Valve', 'Filter']) {
      await page.getByRole('button', { name: 'Add' }).click();
      await page.getByLabel('Part').last().selectOption(name);
    }
    // Index 1 is the middle row, Valve, so two rows with Filter are left.
    await page.getByRole('button', { name: 'Remove' }).nth(1).click();
    await save(page);
    const stored = '[1,12,7],[{"part":"Filter"},{"part":"Filter"}]';
    await expect(page.getByRole('listitem')).toContainText(stored);

    await page.getByRole('listitem').click();
    await expect(page.getByLabel('Part')).toHaveCount(2);
    await page.addScriptTag({ path: axe });
    const { violations } = await page.evaluate<{ violations: object[] }>('axe.run()');
    expect(violations).toEqual([]);
    // Saving without a change must write the same text again, which shows that nothing was lost
    // when the form read it back.
    await save(page);
    await expect(page.getByRole('listitem')).toContainText(stored);
  });

  test.describe('by touch', () => {
    test.use({ hasTouch: true });

    test(`a double tap adds one row and takes one, ${build}`, async ({ page }) => {
      project = await serveProject(pages, settings);
      await page.goto(project[build]);
      await page.getByRole('listitem').click();
      const rows = page.getByLabel('Part');
      for (const name of ['Filter', 'Valve', 'Filter']) {
        await page.getByRole('button', { name: 'Add' }).click();
        await rows.last().selectOption(name);
      }
      const tapTwice = async (name: string) => {
        const button = page.getByRole('button', { name }).first();
        await button.scrollIntoViewIfNeeded();
        // Taps go to a point on the screen, so the button is scrolled into view before it is
        // measured. The position is read once, and the second tap hits the same spot even if the
        // rows have moved.
        const { x, y } = (await button.boundingBox())!;
        await page.touchscreen.tap(x + 5, y + 5);
        await page.waitForTimeout(100);
        await page.touchscreen.tap(x + 5, y + 5);
      };
      // Once the first Filter is gone, Valve can move up under the finger. Valve and Filter must
      // both remain, so the second tap 100 ms later takes nothing.
      await tapTwice('Remove');
      await save(page);
      await expect(page.getByRole('listitem')).toContainText(
        '[{"part":"Valve"},{"part":"Filter"}]',
      );

      await page.getByRole('listitem').click();
      await expect(rows).toHaveCount(2);
      await tapTwice('Add');
      await expect(rows).toHaveCount(3);
    });
  });
}

test('half a date is no answer, and the stored one stays', async ({ page }) => {
  project = await serveProject(pages, settings);
  await page.goto(project.web);
  await page.getByRole('listitem').click();
  const day = page.getByLabel('Day');
  const hour = page.getByLabel('Hour');
  await day.focus();
  // The digits replace month and day, and the year stays 2024. There is no 31 June, so the save is
  // refused and the focus returns to the field, where 0630 can be typed at once.
  await page.keyboard.type('0631');
  await save(page);
  await expect(day).toHaveAccessibleDescription("This date is incomplete or doesn't exist");
  await expect(day).toBeFocused();
  await page.keyboard.type('0630');
  await expect(day).toHaveAccessibleDescription('');

  await hour.focus();
  // This clears a part of the time. The notice is expected after the field is left, hence the
  // focus on the day.
  await page.keyboard.press('Backspace');
  await day.focus();
  await expect(hour).toHaveAccessibleDescription('This time is incomplete');
  await hour.focus();
  await page.keyboard.type('0810PM');
  await save(page);
  await expect(page.getByRole('listitem')).toContainText('["30/06/2024","20:10"');

  await page.getByRole('listitem').click();
  await day.focus();
  // The date is incomplete again, and this time the form is abandoned, so the list must still show
  // the day saved before.
  await page.keyboard.press('Backspace');
  await page.goBack();
  await page.getByRole('button', { name: 'Leave' }).click();
  await expect(page.getByRole('listitem')).toContainText('["30/06/2024","20:10"');
});

/** As an iPhone does: it fills an empty field when its picker opens, and tells of no press on "Done". */
function fillWhenOpened(): void {
  document.addEventListener('focusin', ({ target }) => {
    const field = target as HTMLInputElement;
    if (['date', 'time'].includes(field.type) && !field.value) {
      field.value = field.type === 'date' ? '2024-03-05' : '14:06';
      field.dispatchEvent(new Event('input', { bubbles: true }));
    }
  });
}

for (const build of ['web', 'phone'] as const) {
  test.describe('on an iPhone', () => {
    test.use({ hasTouch: true, isMobile: true });

    test(`nobody answers by looking at a question, ${build}`, async ({ page }) => {
      const time = piece('TimePickerQuestion', { key: 'hour', label: 'Hour', required: true });
      const date = piece('DatePickerQuestion', { key: 'day', label: 'Day', order: 1 });
      const submit = piece('SubmitButton', { text: 'Save', order: 2 });
      const form = piece('Form', { elements: [time, date, submit], usePageData: false });
      project = await serveProject([pageOf('home', [form])]);
      await page.addInitScript(fillWhenOpened);
      await page.goto(project[build]);
      const hour = page.getByLabel('Hour');
      // These taps go to the text of the labels, and after them Hour must still count as empty.
      // The later tap goes to the field itself, where 14:06 must stand as an answer and clear the
      // notice.
      await page.getByText('Hour').tap();
      await page.getByText('Day').tap();
      await page.getByRole('button', { name: 'Save' }).tap();
      await expect(page.getByText('Required value')).toBeVisible();
      await expect(hour).toHaveValue('');
      // The phone build shows the present day here, not the 2024-03-05 of the script. The Swedish
      // locale writes a date as year-month-day, the form that the field's value has.
      await expect(page.getByLabel('Day')).toHaveValue(
        build === 'web' ? '' : new Date().toLocaleDateString('sv'),
      );
      await hour.tap();
      await expect(hour).toHaveValue('14:06');
      await expect(page.getByText('Required value')).toHaveCount(0);
      await hour.fill('');
      await expect(page.getByText('Required value')).toBeVisible();
    });
  });
}

for (const browser of ['newest', 'older'] as const) {
  test(`a phone shows all of a long answer, which stays one line, ${browser} browser`, async ({
    page,
  }) => {
    const question = piece('LabelAndTextQuestion', { key: 'remark', label: 'Remark' });
    const form = piece('Form', { elements: [question], usePageData: false });
    project = await serveProject([pageOf('home', [form])]);
    // The denial must be in place before the application starts, so that it finds no support when
    // it asks. The style added after the load then switches off the growth that the browser itself
    // would provide.
    if (browser === 'older') {
      await page.addInitScript(() => (CSS.supports = () => false));
    }
    await page.goto(project.phone);
    const field = page.getByLabel('Remark');
    if (browser === 'older') {
      await page.addStyleTag({ content: 'textarea { field-sizing: fixed !important }' });
    }
    const getHeight = () => field.evaluate((area: HTMLElement) => area.offsetHeight);
    const height = await getHeight();
    // The line end is typed as a press of Enter, which must add nothing: the value and the height
    // stay as they were.
    await field.pressSequentially('4006381333931\n');
    await expect(field).toHaveValue('4006381333931');
    expect(await getHeight()).toBe(height);
    // The sentence has 33 characters with its space, so 20 of them make 660, which takes several
    // lines.
    await field.fill('The key lies with the neighbour. '.repeat(20));
    expect(await getHeight()).toBeGreaterThan(2 * height);
    // Nothing is cut off as long as the content is no taller than the visible area.
    const isWhole = () => field.evaluate((area) => area.scrollHeight <= area.clientHeight);
    expect(await isWhole()).toBe(true);
    // The device is turned.
    await page.setViewportSize({ width: 320, height: 640 });
    // Another width wraps the text differently, and the height may follow a moment later, so the
    // check is repeated until it holds.
    await expect.poll(isWhole).toBe(true);
  });
}
