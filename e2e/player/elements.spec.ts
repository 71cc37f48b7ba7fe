/*
 * Checks how single elements behave in the web and the phone build, which differ on purpose in
 * some expectations. A test puts a few pieces on one page, or takes the project with every kind of
 * element, and then looks at visibility, size, position, classes or access by keyboard. Whatever
 * way it is served, the project goes into the shared variable, because the hook after a test
 * closes it from there.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { createRequire } from 'node:module';
import { serveEveryKind } from './every-kind.ts';
import { button, page as pageOf, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

/**
 * A module of this kind has no require of its own; the path is needed to load the script into the
 * page.
 */
const axe = createRequire(import.meta.url).resolve('axe-core/axe.min.js');

let project: TestProject;

async function open(page: Page, build: 'web' | 'phone', elements: Piece[]): Promise<void> {
  project = await serveProject([pageOf('home', elements)]);
  await page.goto(project[build]);
}

test.afterEach(() => project.close());

const label = (text: string, values: object = {}) => piece('Label', { text, ...values });
const textbox = (key: string) => piece('TextboxQuestion', { key, label: key });
const execute = (expression: string) => piece('ExecuteExpression', { expression });

for (const build of ['web', 'phone'] as const) {
  test(`an element follows what is typed when it wants to, ${build}`, async ({ page }) => {
    // Typed key by key, the name equals Bakery only after the last key, and one Backspace makes it
    // Baker again. The label that asks once got its answer before that and stays hidden.
    const dynamicCondition = 'globalForm.value.name === "Bakery"';
    await open(page, build, [
      piece('Form', {
        elements: [
          textbox('name'),
          label('asks once', { dynamicCondition }),
          label('asks again', { dynamicCondition, checkConditionOnlyOnce: false }),
        ],
      }),
      label('says false', { dynamicCondition: '"false"' }),
    ]);
    await page.getByRole('textbox', { name: 'name' }).pressSequentially('Bakery');
    await expect(page.getByText('asks again')).toBeVisible();
    await expect(page.getByText('asks once')).toHaveCount(0);
    // The expression yields the text "false", not the boolean: the web build shows the label, the
    // phone build hides it.
    await expect(page.getByText('says false')).toHaveCount(build === 'web' ? 1 : 0);
    await page.getByRole('textbox', { name: 'name' }).press('Backspace');
    await expect(page.getByText('asks again')).toHaveCount(0);
  });

  test(`a grid gives its columns their shares, ${build}`, async ({ page }) => {
    await open(page, build, [
      piece('GridContainer', {
        columns: '*,4*,*',
        elements: ['0', '1', '2'].map((col) => label(`column ${col}`, { row: '0', col })),
      }),
    ]);
    const widths = await Promise.all(
      ['0', '1', '2'].map(async (col) => {
        // The containers around a label have its text as well, so the last match is taken to get
        // the innermost element.
        const box = await page
          .locator('app-element', { hasText: `column ${col}` })
          .last()
          .boundingBox();
        return box?.width ?? 0;
      }),
    );
    // Widths are compared with the first column: 100, 400 and 100 would give 1, 4 and 1.
    const shares = widths.map((width) => Math.round(width / widths[0]));
    expect(shares).toEqual(build === 'web' ? [1, 1, 1] : [1, 4, 1]);
  });

  test(`a collection shows each entry, and pictures in their size, ${build}`, async ({ page }) => {
    const path =
      'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="900" height="9"/>';
    await open(page, build, [
      piece('CollectionContainer', {
        sourceType: 'pictureCollection',
        evalImageCollectionSource: '["one", "two"]',
        elements: [
          piece('Picture', { type: 'path', path }),
          piece('Label', { evalText: 'pageData.entryData.collectionData' }),
        ],
      }),
    ]);
    await expect(page.locator('.app-copy')).toHaveText(['one', 'two']);
    // Polled, since a picture has its full width only after it has loaded.
    const getWidths = () =>
      page.locator('img').evaluateAll((all) => all.map((image) => image.clientWidth));
    await expect.poll(getWidths).toEqual([900, 900]);
  });

  test(`an overlay puts a label in the middle of a picture, ${build}`, async ({ page }) => {
    const path =
      'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" width="90" height="300"/>';
    await open(page, build, [
      piece('OverlayContainer', {
        elements: [
          piece('Picture', { type: 'path', path, order: 0 }),
          label('Bakery', { order: 1, verticalAlignment: 'middle' }),
        ],
      }),
    ]);
    // Without a box it gives NaN, which fails any comparison instead of passing as a position.
    const getMiddle = async (text: string) => {
      const box = await page.locator(text).boundingBox();
      return box ? box.y + box.height / 2 : NaN;
    };
    // The picture is 300 high, so its middle lies at least 150 below its top once loaded. Waiting
    // for more than 100 keeps the distance from being measured too early.
    await expect.poll(() => getMiddle('img')).toBeGreaterThan(100);
    const distance = (await getMiddle('text=Bakery')) - (await getMiddle('img'));
    // In a browser it stands below.
    expect(Math.abs(distance) < 2).toBe(build === 'phone');
  });

  test(`a button submits a form that stands elsewhere, ${build}`, async ({ page }) => {
    // The button stands beside the form and not in it, so only the id visit connects the two.
    await open(page, build, [
      piece('Form', { id: 'visit', usePageData: true, elements: [textbox('place')] }),
      piece('SubmitButton', {
        text: 'Save',
        useSpecificFormId: 'visit',
        actionList: piece('ActionList', {
          actions: [execute('window.saved = formData.inProgressFormValue')],
        }),
      }),
    ]);
    await page.getByRole('textbox', { name: 'place' }).fill('Bakery');
    await page.getByText('Save').click();
    expect(await page.evaluate('window.saved')).toMatchObject({ place: 'Bakery' });
  });

  test(`a class of a project changes nothing but what has it, ${build}`, async ({ page }) => {
    // Stored in the shared variable, although open is not used, so that the hook closes it.
    project = await serveEveryKind(build);
    await page.goto(project[build]);
    await expect(page.getByText('Label of').last()).toBeAttached();
    const classes = await page.evaluate(() =>
      [...document.querySelectorAll('*')].flatMap(({ classList }) => [...classList]),
    );
    // Projects call theirs "label" or "list", and have always known of these.
    const known = ['btn', 'input', 'row'];
    // Only names of plain small letters could clash; one with a hyphen, such as app-copy, is let
    // through.
    const words = classes.filter((name) => /^[a-z]+$/.test(name) && !known.includes(name));
    expect([...new Set(words)]).toEqual([]);
  });

  test(`everything can be read and pressed without a pointer, ${build}`, async ({ page }) => {
    const press = execute('window.presses = (window.presses ?? 0) + 1');
    const elements = [label('A picture', { order: 0 }), label('and its name', { order: 1 })];
    // The helper takes only a text and actions, so the elements are added to the finished piece.
    const framed = button('', press);
    Object.assign(framed.object, { elements });
    await open(page, build, [
      label('Plain'),
      button('Press', press),
      framed,
      piece('GroupContainer', { scroll: 'vertical', elements: [label('In a group')] }),
      piece('OverlayContainer', { elements: [label('On top')] }),
      piece('GridContainer', { elements: [label('In a grid')] }),
      piece('CollectionContainer', { repeatNumber: 3, elements: [label('Repeated')] }),
    ]);
    await page.getByText('Press').focus();
    await page.keyboard.press('Enter');
    // Tab has to lead from the first button straight to the framed one. Enter and Space then give
    // one press each, 2 in all.
    await page.keyboard.press('Tab');
    await page.keyboard.press('Space');
    await expect.poll(() => page.evaluate('window.presses')).toBe(2);

    await page.addScriptTag({ path: axe });
    // The script just added defines axe, and its promise is awaited before the violations are
    // compared.
    const { violations } = await page.evaluate<{ violations: object[] }>('axe.run()');
    expect(violations).toEqual([]);
  });
}
