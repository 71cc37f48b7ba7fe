/*
 * Checks that a slow run of actions doesn't disturb somebody who has meanwhile moved on or typed
 * more. Buttons start runs that wait for an "answer" event on the document, so a test decides when
 * the rest of a run goes on. In between it opens another page, a modal or a drawer and types
 * there; then it sends the event and looks at field, address and dialogs. The pages offer the same
 * few buttons to all tests, which find them by their exact text.
 */
import { expect, test } from '@playwright/test';
import { button, flow, link, page as pageOf, piece, serveProject, visits } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

/** All that a run can do to the screen. */
const acts: Record<string, Piece> = {
  Link: piece('Link', { route: 'other' }),
  'Link with an expression': piece('Link', { evalRoute: "'other'" }),
  'Link that loads the page anew': piece('Link', { route: 'visit', force: true }),
  'Link to the log': piece('Link', { type: 'DebugPage' }),
  'Link back': piece('Link', { type: 'HistoryPage' }),
  ExitApp: piece('ExitApp'),
  OpenModal: piece('OpenModal', { route: 'other' }),
  CloseModal: piece('CloseModal'),
  OpenDrawer: piece('OpenDrawer', { route: 'other' }),
  CloseDrawer: piece('CloseDrawer'),
  TakePicture: piece('TakePicture'),
  TakeVideo: piece('TakeVideo'),
  ScanBarcode: piece('ScanBarcode'),
  ShareContent: piece('ShareContent', { evalText: "'Bakery'" }),
};

/** Takes as long as the test wants, as with a slow back end. */
const wait = piece('ExecuteExpression', {
  expression: "rxjs.fromEvent(document, 'answer').pipe(rxjsOperators.take(1))",
});

/** Runs the action after a long wait, and then what depends on its success. */
function pressFor(name: string, { class: kind, object }: Piece): Piece {
  // The action keeps its id in the copy below, so the toast can depend on the result of just this
  // action.
  const { id } = object;
  const condition = { type: 'resultWithIdHasResult', actionId: id, result: 'success' };
  // The action runs at 1 and the toast at 2, both after the wait. The toast tells the test that
  // the run has come to its end.
  return button(
    name,
    wait,
    { class: kind, object: { ...object, queueOrder: 1 } },
    piece('DisplayToast', {
      text: `${name} is over`,
      queueOrder: 2,
      executionConditions: [piece('ExecutionCondition', condition)],
    }),
  );
}

/**
 * The label also serves as the id of the form, which is how findPrice reaches the form "Remark".
 * Storing has the order -1 and so comes before any action that is passed in, such as a wait.
 */
const form = (label: string, ...actions: Piece[]) =>
  piece('Form', {
    id: label,
    elements: [
      piece('LabelAndTextQuestion', { key: 'remark', label }),
      piece('SubmitButton', {
        text: `Save ${label}`,
        order: 1,
        actionList: piece('ActionList', {
          actions: [
            piece('SubmitForm', { type: 'storeDB', database: 'visit', queueOrder: -1 }),
            ...actions,
          ],
        }),
      }),
    ],
  });
/** Writes into the form what was looked up for it. */
const findPrice = piece('GenerateDynamicData', {
  dataType: 'ForceFormFieldValue',
  formId: 'Remark',
  fieldKey: 'remark',
  evalValue: "'40 €'",
  queueOrder: 1,
});
/**
 * "Visit with price" opens the page first (-1), then waits and fills in the price (1), so here the
 * run itself has led to the form that it fills.
 */
const pages = [
  pageOf('home', [
    link('Visit', 'visit'),
    button('Visit with price', piece('Link', { route: 'visit', queueOrder: -1 }), wait, findPrice),
    ...Object.entries(acts).map(([name, act]) => pressFor(name, act)),
  ]),
  pageOf(
    'visit',
    [
      form('Remark'),
      link('Home', 'home'),
      button('Price', wait, findPrice),
      button('Modal', piece('OpenModal', { route: 'contact' })),
      button('Drawer', piece('OpenDrawer', { route: 'contact' })),
    ],
    { menu: true },
  ),
  pageOf('contact', [
    form('Contact', wait, piece('CloseModal', { queueOrder: 2 })),
    button('Close', piece('Link', { type: 'HistoryPage' })),
    button('Cancel', piece('CloseModal')),
  ]),
  pageOf('other', [piece('Label', { text: 'Another page' })]),
];

let project: TestProject;
test.beforeAll(async () => (project = await serveProject(pages, { ...visits, ...flow() })));
test.afterAll(() => project.close());

for (const build of ['web', 'phone'] as const) {
  test(`a run disturbs nobody who has gone on, ${build}`, async ({ page }) => {
    const press = (text: string) => page.getByRole('button', { name: text, exact: true }).click();
    await page.goto(project[build]);
    for (const name of Object.keys(acts)) {
      await test.step(name, async () => {
        await press(name);
        await press('Visit');
        // Gives "Modal" for "CloseModal" and "Drawer" for "CloseDrawer", which are also the texts
        // of the buttons that open them on the visit page. Any other name gives nothing. An action
        // that closes is thus tried against an overlay opened after its run began.
        const overlay = /(?<=Close).*/.exec(name)?.[0];
        if (overlay) {
          await press(overlay);
        }
        const field = page.getByRole('textbox', { name: overlay ? 'Contact' : 'Remark' });
        await field.fill('Ring twice');

        // Ends the wait of the run that was started on the home page.
        await page.evaluate(() => document.dispatchEvent(new Event('answer')));

        await expect(page.getByText(`${name} is over`)).toBeVisible();
        // The toast shows that the action has succeeded, but a change of page could still follow
        // it; the pause gives that time to show.
        await page.waitForTimeout(200);
        await expect(field).toHaveValue('Ring twice');
        await expect(page).toHaveURL(/visit$/);
        await expect(page.getByRole('dialog')).toHaveCount(overlay ? 1 : 0);
        // Goes back to the home page for the next action. The typed text is unsaved, so the way
        // out asks first, and an overlay leaves the visit page still to be left.
        await press(overlay ? 'Close' : 'Home');
        await press('Leave');
        if (overlay) {
          await press('Home');
        }
      });
    }
  });

  test(`a value is for the document for which it was looked up, ${build}`, async ({ page }) => {
    const press = (text: string) => page.getByRole('button', { name: text, exact: true }).click();
    const answer = () => page.evaluate(() => document.dispatchEvent(new Event('answer')));
    const field = page.getByRole('textbox', { name: 'Remark' });
    await page.goto(project[build]);
    await press('Visit with price');
    await field.waitFor();
    await answer();
    await expect(field).toHaveValue('40 €');
    // Emptied, so that the next "40 €" can come from the second run only.
    await field.fill('');
    await press('Price');
    await answer();
    await expect(field).toHaveValue('40 €');
    await press('Price');
    await press('Home');
    // The price that was filled in counts as unsaved, hence the question.
    await press('Leave');
    await press('Visit');
    await expect(field).toHaveValue('');
    // The run began on the visit that was left. The new form has the same id, and still must not
    // get the price.
    await answer();
    // A value that stays away gives no sign to wait for, so a fixed time has to do.
    await page.waitForTimeout(300);
    await expect(field).toHaveValue('');
  });

  test(`a modal is closed only with what it held at the press, ${build}`, async ({ page }) => {
    const press = (text: string) => page.getByRole('button', { name: text, exact: true }).click();
    const field = page.getByRole('textbox', { name: 'Contact' });
    await page.goto(project[build]);
    await press('Visit');
    // Cancel closes at once and drops "Ann" without asking, as the text was there at the press.
    // Save Contact stores, waits and closes later, so text typed during the wait brings up the
    // question.
    for (const name of ['Cancel', 'Save Contact']) {
      await press('Modal');
      await field.fill('Ann');
      await press(name);
      if (name !== 'Cancel') {
        await field.fill('Ann and Ben');
        await page.evaluate(() => document.dispatchEvent(new Event('answer')));
        await press('Stay');
        await expect(field).toHaveValue('Ann and Ben');
        // This press comes after the last typing, so it closes without a question.
        await press('Cancel');
      }
      await expect(field).toHaveCount(0);
    }
  });
}
