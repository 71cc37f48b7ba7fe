/*
 * Checks that a form of 500 questions can be used while only a part of it is drawn, and that the
 * rest follows by itself. One project with a link to that form serves all tests. The save button
 * writes the values to the console, where the first test picks them up. That test also keeps the
 * page from ever resting, so that the end of the form has to come when it is needed.
 */
import { expect, test } from '@playwright/test';
import { link, page as pageOf, piece, serveProject } from './test-project.ts';
import type { TestProject } from './test-project.ts';

const QUESTIONS = 500;
/**
 * With 500 questions this is "field499", as the numbers begin at 0.
 */
const LAST = `field${QUESTIONS - 1}`;

const createDropDown = (order: number, key: string, values: object) =>
  piece('DropdownQuestion', {
    order,
    key,
    label: key,
    options: ['North', 'South'].map((value) => piece('DDStaticOption', { display: value, value })),
    ...values,
  });

/** The last question needs an answer, and the last drop-down has one until the first changes. */
const form = piece('Form', {
  elements: [
    piece('SubmitButton', {
      order: -2,
      text: 'Save',
      actionList: piece('ActionList', {
        actions: [
          piece('ExecuteExpression', {
            expression: 'console.info("saved", JSON.stringify(formData.inProgressFormValue))',
          }),
        ],
      }),
    }),
    createDropDown(-1, 'region', { transferValueDynamically: true }),
    ...Array.from({ length: QUESTIONS }, (_, order) =>
      piece('LabelAndTextQuestion', {
        order,
        key: `field${order}`,
        label: `Question ${order}`,
        ...(order === QUESTIONS - 1 ? { required: true } : { defaultValue: `"${order}"` }),
      }),
    ),
    createDropDown(QUESTIONS, 'place', {
      parent: 'region',
      parentRefField: 'region',
      defaultValue: '"North"',
    }),
  ],
});

let project: TestProject;
test.beforeAll(async () => {
  project = await serveProject([pageOf('home', [link('Open', 'form')]), pageOf('form', [form])]);
});
test.afterAll(() => project.close());

for (const build of ['web', 'phone'] as const) {
  test(`a long form is whole for who uses it before the page rests, ${build}`, async ({ page }) => {
    const saved: Record<string, unknown>[] = [];
    // The arguments of a message live in the page and have to be fetched. The form gives "saved"
    // first and its values as JSON second.
    page.on('console', async (message) => {
      const [name, values] = await Promise.all(message.args().map((value) => value.jsonValue()));
      if (name === 'saved') {
        saved.push(JSON.parse(values));
      }
    });
    // Takes the callback and never runs it, so work put off to an idle moment does not happen.
    await page.addInitScript(() => (window.requestIdleCallback = () => 0));
    await page.goto(project[build]);
    await page.getByRole('button', { name: 'Open' }).click();
    await expect(page.locator('#field0')).toHaveValue('0');
    await expect(page.locator(`#${LAST}`)).toHaveCount(0);

    await page.getByLabel('region').selectOption('South');
    await page.getByRole('button', { name: 'Save' }).click();
    // The required last question is empty, so saving has to bring it onto the page, focus it and
    // store nothing.
    await expect(page.locator(`#${LAST}`)).toBeFocused();
    await expect(page.locator(`#${LAST}`)).toBeInViewport();
    expect(saved).toEqual([]);

    await page.keyboard.type('at last');
    await page.keyboard.press('Shift+Tab');
    await expect(page.locator(`#field${QUESTIONS - 2}`)).toBeFocused();
    await page.getByRole('button', { name: 'Save' }).click();
    await expect.poll(() => saved).toHaveLength(1);
    const answers = Array.from({ length: QUESTIONS - 1 }, (_, order) => [
      `field${order}`,
      `${order}`,
    ]);
    // Questions 0 to 498 keep their own number as default. The place began as "North" and is null
    // because the region changed after that.
    expect(saved[0]).toEqual({
      ...Object.fromEntries(answers),
      [LAST]: 'at last',
      region: 'South',
      place: null,
    });

    await page.mouse.move(300, 300);
    await page.mouse.wheel(0, 10_000);
    await expect(page.locator('#field120')).toBeInViewport();
  });

  test(`a long form is all there soon after it has opened, ${build}`, async ({ page }) => {
    await page.goto(project[build]);
    await page.getByRole('button', { name: 'Open' }).click();
    await expect(page.locator(`#${LAST}`)).toHaveCount(1);
    // Drop-downs do not have the role "textbox", so the count is just that of the questions.
    await expect(page.getByRole('textbox')).toHaveCount(QUESTIONS);
    const lastLabel = `Question ${QUESTIONS - 1}`;
    // The browser's own search.
    expect(await page.evaluate(`window.find('${lastLabel}')`)).toBe(true);
    await page.getByText(`${lastLabel} *`).scrollIntoViewIfNeeded();
    await expect(page.locator(`#${LAST}`)).toBeInViewport();
  });
}
