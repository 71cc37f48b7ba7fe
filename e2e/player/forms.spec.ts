/*
 * Fills in forms as somebody would, and checks what is refused, what is saved and what stays in
 * view meanwhile. The projects are built from pieces at the top: a form with errors to make, pages
 * around a form that saves by itself, and long forms with a sticky bar. A test serves one of them,
 * and the shared hook closes it. The tests of saving never wait between typing and leaving,
 * because the last letters are what could get lost.
 */
import { expect, test } from '@playwright/test';
import { createRequire } from 'node:module';
import {
  button,
  link,
  listVisits,
  page as pageOf,
  piece,
  serveProject,
  visits,
} from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

/**
 * The path of the script, not its module: it is loaded into the page with a script tag later on.
 */
const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

let project: TestProject;
test.afterEach(() => project.close());

/**
 * The condition ties the message to the state of the form, so of the two toasts below only the one
 * that fits should show.
 */
const toast = (text: string, type: string) =>
  piece('DisplayToast', { text, executionConditions: [piece('ExecutionCondition', { type })] });

const form = piece('Form', {
  elements: [
    piece('LabelAndTextQuestion', { order: 0, key: 'place', label: 'Place', required: true }),
    piece('TextboxQuestion', {
      order: 1,
      key: 'hours',
      label: 'Hours',
      type: 'number',
      minLength: 3,
    }),
    piece('SubmitButton', {
      order: 2,
      text: 'Save',
      executeActionsForInvalidForm: true,
      actionList: piece('ActionList', {
        actions: [toast('Saved', 'formValid'), toast('Not saved', 'formNotValid')],
      }),
    }),
  ],
});

/**
 * Spread into a form, this makes each change store the visit, without a button to press.
 */
const savesVisit = {
  executeActionsOnValueChange: true,
  actionList: piece('ActionList', {
    actions: [piece('SubmitForm', { type: 'storeDB', database: 'visit' })],
  }),
};
/**
 * From the visit there are two ways out, the link to the help page and the button back, and both
 * must keep what was typed. The help page has a button of the same name.
 */
const visitPages = [
  pageOf('home', [listVisits('pageData.document.place')]),
  pageOf('visit', [
    piece('Form', {
      elements: [piece('LabelAndTextQuestion', { key: 'place', label: 'Place' })],
      ...savesVisit,
    }),
    link('Help', 'help'),
    button('Back', piece('Link', { type: 'HistoryPage' })),
  ]),
  pageOf('help', [button('Back', piece('Link', { type: 'HistoryPage' }))]),
];

/** The button that adds a row stands just above the bar. */
const bar = '#bar { position: sticky; bottom: 0; } .far { display: block; height: 610px; }';
/**
 * Each label marked "far" is 610 pixels high. In a window of 760 the two of them push the rows
 * towards the lower edge, where the bar sticks.
 */
const rowsForm = piece('Form', {
  elements: [
    piece('Label', { order: 0, text: 'Above', style: 'far' }),
    piece('Collection', {
      order: 1,
      key: 'parts',
      addButton: true,
      addButtonText: 'Add',
      elements: [piece('LabelAndTextQuestion', { key: 'name', label: 'Part' })],
    }),
    piece('Label', { order: 2, text: 'Below', style: 'far' }),
    piece('SubmitButton', { order: 3, id: 'bar', text: 'Save' }),
  ],
});

/** It saves by itself, into a table that isn't there. */
const refusedForm = piece('Form', {
  elements: [
    piece('LabelAndTextQuestion', { order: 0, key: 'remark', label: 'Remark' }),
    ...[1, 2].map((order) => piece('Label', { order, text: 'Below', style: 'far' })),
  ],
  executeActionsOnValueChange: true,
  valueChangeDebouceTime: 300,
  actionList: piece('ActionList', {
    actions: [piece('SubmitForm', { type: 'storeDB', evalDatabase: 'nobody.table' })],
  }),
});

for (const build of ['web', 'phone'] as const) {
  test(`what says that a form is not saved leaves the field in hand visible, ${build}`, async ({
    page,
  }) => {
    const globalCss = { web: bar, android: bar, ios: bar };
    project = await serveProject([pageOf('home', [refusedForm])], { globalCss });
    await page.goto(project[build]);
    const remark = page.getByRole('textbox', { name: 'Remark' });
    // At the upper edge of the window the field is where a notice could cover it.
    await remark.evaluate((field) => field.scrollIntoView({ block: 'start' }));
    await remark.pressSequentially('Ring');
    const notice = page.getByRole('alert').getByText('Not saved');
    await expect(notice).toBeVisible();
    // The page may need a moment to move the field, so its place is measured again until it fits.
    // A notice from 0 to 60 wants the field to begin at 60 or below.
    await expect
      .poll(async () => {
        const [{ y, height }, field] = [await notice.boundingBox(), await remark.boundingBox()] as {
          y: number;
          height: number;
        }[];
        return field.y >= y + height;
      })
      .toBe(true);
  });

  test(`a row that was added is seen above a bar that sticks, ${build}`, async ({ page }) => {
    const globalCss = { web: bar, android: bar, ios: bar };
    project = await serveProject([pageOf('home', [rowsForm])], { globalCss });
    await page.setViewportSize({ width: 390, height: 760 });
    await page.goto(project[build]);
    // The second round adds a row while the first is there, so the button has moved further down.
    for (const index of [0, 1]) {
      await page.getByRole('button', { name: 'Add' }).click();
      const part = page.getByRole('textbox', { name: 'Part' }).nth(index);
      // A field behind the bar gets no press, and this one doesn't scroll to it.
      await expect(part).toBeInViewport();
      const { x, y, width, height } = (await part.boundingBox())!;
      // A click on the locator would scroll to the field first and hide the problem. The mouse
      // presses whatever lies at that point.
      await page.mouse.click(x + width / 2, y + height / 2);
      await expect(part).toBeFocused();
      // The next press is no double tap.
      await page.waitForTimeout(500);
    }
  });

  test(`one press tells all that is wrong with a form, or saves it, ${build}`, async ({ page }) => {
    project = await serveProject([pageOf('home', [form])]);
    await page.goto(project[build]);
    const place = page.getByRole('textbox', { name: 'Place *' });
    const hours = page.getByRole('textbox', { name: 'Hours' });

    // The field that is left shows its error just then, and pushes the button down.
    await hours.fill('ab');
    // Moving the focus away from the hours makes their error appear, and the button moves before
    // it is pressed.
    await place.focus();
    await page.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Not saved')).toBeVisible();
    await expect(place).toHaveAccessibleDescription('Required value');
    // Both complaints are due: "ab" is no number, and its 2 characters are fewer than 3.
    await expect(hours).toHaveAccessibleDescription('Invalid format Please give 3 chars');
    await page.addScriptTag({ path: axe });
    // The text is evaluated in the page, where the added script has defined axe. An empty list of
    // violations is expected while the errors are showing.
    const { violations } = await page.evaluate<{ violations: object[] }>('axe.run()');
    expect(violations).toEqual([]);

    await place.fill('Bakery');
    // A decimal comma counts as a number here, and 4 characters satisfy the minimum of 3.
    await hours.fill('12,5');
    await expect(page.locator('.error-message')).toHaveCount(0);
    await page.getByRole('button', { name: 'Save' }).click();
    // Without the exact match "Not saved" would do as well, since the search ignores case and
    // accepts parts of a text.
    await expect(page.getByText('Saved', { exact: true })).toBeVisible();
  });
  test(`a form that saves by itself keeps the last letters on every way, ${build}`, async ({
    page,
  }) => {
    project = await serveProject(visitPages, visits);
    await page.goto(project[build]);
    const place = page.getByRole('textbox', { name: 'Place' });
    // A locator looks for its element anew at each use, so this one serves the visit and the help
    // page alike.
    const back = page.getByText('Back');

    await page.getByText('Bakery').click();
    await place.fill('Bakery, rear door');
    // The link is pressed right after the typing, so a save that is still pending must not be
    // dropped.
    await page.getByText('Help').click();
    // Both pages have a way back.
    await expect(page).toHaveURL(/help$/);
    await back.click();
    await expect(place).toHaveValue('Bakery, rear door');
    await place.fill('Bakery, side door');
    await back.click();
    // The list of texts also fixes the number of rows: the visit was changed, not added a second
    // time.
    await expect(page.getByRole('listitem')).toHaveText(['Bakery, side door']);
  });

  test(`two forms that save the same document by themselves keep both texts, ${build}`, async ({
    page,
  }) => {
    const questions = { place: 'Place', remark: 'Remark' };
    // Each form knows only one of the two fields. If it stored the whole document as it was when
    // opened, the later save would undo the earlier one.
    const forms = Object.entries(questions).map(([key, label]) =>
      piece('Form', { elements: [piece('TextboxQuestion', { key, label })], ...savesVisit }),
    );
    const back = button('Back', piece('Link', { type: 'HistoryPage' }));
    // A deep copy, because the next step replaces the elements of the list, and the other tests
    // use the same pages.
    const [home] = structuredClone(visitPages);
    (home.object['elements'] as Piece[])[0].object['elements'] = [
      piece('Label', { evalText: '`${pageData.document.place}: ${pageData.document.remark}`' }),
    ];
    project = await serveProject([home, pageOf('visit', [...forms, back])], visits);
    await page.goto(project[build]);
    await page.getByText('Bakery').click();
    await page.getByRole('textbox', { name: 'Place' }).fill('Bakery, rear door');
    await page.getByRole('textbox', { name: 'Remark' }).fill('ring twice');
    await page.getByText('Back').click();
    // Both texts stand in one row, so both saves reached the same document.
    await expect(page.getByRole('listitem')).toHaveText(['Bakery, rear door: ring twice']);
  });
}
