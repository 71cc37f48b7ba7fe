/*
 * Runs small projects made of pieces in a real browser and checks which page each step leads to
 * and which flow data that page then shows. A test composes pages, settings and flows, `open`
 * serves them and loads the web or phone build, and the assertions read the address and the
 * rendered labels. The served project lives in one shared variable, filled by `open` and closed by
 * the hook after each test, so a test calls `open` once.
 */
import { devices, expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import {
  button,
  flow,
  link,
  page as pageOf,
  piece,
  pressBack,
  serveProject,
} from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

// The device description switches touch on, and `page.touchscreen.tap` throws without it.
test.use({ ...devices['Pixel 7'] });

type Build = 'web' | 'phone';

let project: TestProject;

/**
 * Replaces the shared project, so a second call within a test would leave the first server running
 * after the hook has closed the second.
 */
async function open(page: Page, build: Build, pages: Piece[], settings?: object): Promise<void> {
  project = await serveProject(pages, settings);
  await page.goto(project[build]);
}

test.afterEach(() => project.close());

for (const build of ['web', 'phone'] as const) {
  test(`goes back to the pages that a page allows, with their old data, ${build}`, async ({
    page,
  }) => {
    const back = { type: 'HistoryPage' };
    const routes = { restricPages: ['A', 'B'] };
    // The backticks stand inside a plain string, so the player evaluates the template and not this
    // test. A page without x shows the word "undefined", which the assertions use as proof that no
    // data came along.
    const title = piece('Label', {
      evalText: '`${pageData.currentRoute} ${pageData.entryData?.x}`',
    });
    // The same two routes are given twice to page D: here for the phone's own back button, and in
    // the link of its Back button, which the web build clicks.
    const behavior = { backButtonBehavior: 'restricPages', backButtonRestricPages: ['A', 'B'] };
    await open(
      page,
      build,
      [
        pageOf('home', [link('Next', 'A')]),
        pageOf('A', [title, link('Next', 'B')]),
        pageOf('B', [title, link('Next', 'C'), button('Back', piece('Link', back))]),
        pageOf('C', [title, link('Next', 'D'), button('Back', piece('Link', back))]),
        pageOf('D', [title, button('Back', piece('Link', { ...back, ...routes }))], behavior),
      ],
      flow(
        {
          routes: ['home'],
          type: 'write',
          writeVariables: [{ type: 'constantValue', value: 'from home', key: 'x' }],
        },
        {
          routes: ['A'],
          type: 'read',
          readVariables: [{ type: 'storedVariable', value: 'x', key: 'x' }],
        },
        // The next time there is nothing to read.
        { routes: ['A'], type: 'delete', deleteVariables: ['x'] },
      ),
    );
    const visit = async (...routes: string[]) => {
      for (const route of routes) {
        // Waiting for the address after each click matters, because pages A to C have the same
        // link text and an early click could still hit the page being left.
        await page.getByText('Next').click();
        await expect(page).toHaveURL(new RegExp(`/main/dynamic-page/${route}$`));
      }
    };
    // The web build goes back by the button on the page, the phone build by the device's back
    // button, so each reaches D's restriction by its own setting.
    const goBack = () => (build === 'web' ? page.getByText('Back').click() : pressBack(page));

    // The way is home, A, B, C, D. From D the test expects A, although B was visited later and is
    // allowed too. After B and C are visited again, one step back gives B, which reads no x, and
    // the next gives A with the value it first had.
    await visit('A', 'B', 'C', 'D');
    await goBack();
    await expect(page.getByText('A from home')).toBeVisible();
    await visit('B', 'C');
    await goBack();
    await expect(page.getByText('B undefined')).toBeVisible();
    await goBack();
    await expect(page.getByText('A from home')).toBeVisible();
  });

  test(`a double tap leads no further than one page, ${build}`, async ({ page }) => {
    await open(page, build, [
      pageOf('home', [link('Next', 'A')]),
      pageOf('A', [link('Next', 'home')]),
    ]);
    // The place is measured once, on the first page. A locator would look for the link anew,
    // whereas a second tap of a finger hits whatever has come to lie there, here the link of page
    // A that leads home.
    const { x, y } = (await page.getByText('Next').boundingBox())!;
    await page.touchscreen.tap(x + 5, y + 5);
    await expect(page).toHaveURL(/A$/);
    await page.touchscreen.tap(x + 5, y + 5);
    // Long enough for another page.
    await page.waitForTimeout(300);
    // An address that already matches passes at once, so this check proves something only after
    // the pause above.
    await expect(page).toHaveURL(/A$/);
  });

  test(`opens a computed launch page, whose expressions know the ${build}`, async ({ page }) => {
    // Adding strings from left to right gives one text: the device, then "function" if the service
    // is there, then the array as "2,4". The web build shows "webfunction2,4", the phone build
    // "mobilefunction2,4".
    const evalText = '__device__ + typeof transferService.readFlowData + [1,2].map(x => x*2)';
    await open(page, build, [pageOf('home', [piece('Label', { evalText })])], {
      launchPage: "'ho'+'me'",
      launchPageEvalute: true,
    });
    const device = build === 'web' ? 'web' : 'mobile';
    await expect(page.getByText(`${device}function2,4`, { exact: true })).toBeVisible();
    await expect(page).toHaveURL(/\/main\/dynamic-page\/home$/);
  });
}

test('a browser goes back and forward to pages with their old data', async ({ page }) => {
  const title = piece('Label', { evalText: '`${pageData.currentRoute} ${pageData.entryData?.x}`' });
  const back = button('Back', piece('Link', { type: 'HistoryPage' }));
  const writeVariables = [{ type: 'constantValue', value: 'from home', key: 'x' }];
  // Unlike in the test above, x is not deleted, and both A and B read it. Page home only writes
  // it, so its own label says "undefined" to the end.
  const readVariables = [{ type: 'storedVariable', value: 'x', key: 'x' }];
  await open(
    page,
    'web',
    [
      pageOf('home', [title, link('Next', 'A')]),
      pageOf('A', [title, back, link('Next', 'B')]),
      pageOf('B', [title, back]),
    ],
    flow(
      { routes: ['home'], type: 'write', writeVariables },
      { routes: ['A', 'B'], type: 'read', readVariables },
    ),
  );
  // An exact match keeps a longer text that merely contains the expected one from passing.
  const expectPage = (text: string) => expect(page.getByText(text, { exact: true })).toBeVisible();
  await page.getByText('Next').click();
  await page.getByText('Next').click();
  await expectPage('B from home');
  await page.goBack();
  await expectPage('A from home');
  await page.goForward();
  await expectPage('B from home');
  await page.goBack();
  await expectPage('A from home');
  // B was left, so the application's own way back does not lead there.
  await page.getByText('Back').click();
  await expectPage('home undefined');
});

test('what was left by the browser is not edited in place of something new', async ({ page }) => {
  const form = piece('Form', {
    elements: [piece('TextboxQuestion', { key: 'place', label: 'Place' })],
  });
  // Maps the name of each stored variable to the place in the form's data that it fills. The read
  // flow needs both sides, the exit flow only the names.
  const variables = { formType: 'formData.formType', visit: 'formData.baseDocument' };
  const readVariables = Object.entries(variables).map(([value, key]) => ({
    type: 'storedVariable',
    value,
    key,
  }));
  // The write flow belongs to the action "open", which only the Open button names. The New link
  // leads to the same page without writing, so whatever the form shows after it was left over in
  // the store.
  const flows = flow(
    {
      routes: ['home'],
      type: 'write',
      actionRefCondition: 'open',
      writeVariables: [
        { type: 'constantValue', value: 'edit', key: 'formType' },
        { type: 'constantValue', value: { xxx_id: 1, place: 'Bakery' }, key: 'visit' },
      ],
    },
    { routes: ['visit'], type: 'exit', deleteVariables: Object.keys(variables) },
    { routes: ['visit'], type: 'read', readVariables },
  );
  const opener = button('Open', piece('Link', { route: 'visit', actionRef: 'open' }));
  await open(
    page,
    'web',
    [pageOf('home', [opener, link('New', 'visit')]), pageOf('visit', [form])],
    flows,
  );
  const place = page.getByRole('textbox', { name: 'Place' });
  await page.getByText('Open').click();
  await expect(place).toHaveValue('Bakery');
  // Leaving by the browser has to run the exit flow too. Otherwise the type "edit" and the
  // bakery's document would still be stored, and New would open them for editing.
  await page.goBack();
  await page.getByText('New').click();
  await expect(place).toHaveValue('');
});

test('a browser goes back past the addresses that only lead on', async ({ page }) => {
  // The login test comes out false, so the protected page is never shown and leads on to the login
  // page.
  const settings = { useCustomLoginTest: true, loginTest: 'false', loginPage: 'login' };
  const pages = [
    pageOf('home', [link('Next', 'private')]),
    pageOf('private', [], { loginProtected: true }),
    pageOf('login', [piece('Label', { text: 'Sign in' })]),
  ];
  await open(page, 'web', pages, settings);
  await page.getByText('Next').click();
  await expect(page.getByText('Sign in')).toBeVisible();
  // One step has to reach home. If the address of the protected page had stayed in the history,
  // going back would land on it and be led on to the login page again.
  await page.goBack();
  await expect(page.getByText('Next')).toBeVisible();
  await page.goBack();
  // A new browser tab begins at about:blank, so arriving there shows that starting the application
  // left a single entry as well.
  await expect(page).toHaveURL('about:blank');
});

test('hands the next page what its form begins with', async ({ page }) => {
  const form = piece('Form', {
    elements: [
      piece('TextboxQuestion', { key: 'name', label: 'Name' }),
      button(
        'Tell',
        piece('ExecuteExpression', { expression: 'document.title = formData.formType' }),
      ),
    ],
  });
  // The values are stored under short names and read into the form's data on the next page, so the
  // form starts with a type and a document that it did not load itself.
  const writeVariables = [
    { type: 'constantValue', value: 'edit', key: 'type' },
    { type: 'constantValue', value: { xxx_id: 7, name: 'Ann' }, key: 'person' },
  ];
  const readVariables = [
    { type: 'storedVariable', value: 'type', key: 'formData.formType' },
    { type: 'storedVariable', value: 'person', key: 'formData.baseDocument' },
  ];
  await open(
    page,
    'web',
    [pageOf('home', [link('Next', 'form')]), pageOf('form', [form])],
    flow(
      { routes: ['home'], type: 'write', writeVariables },
      { routes: ['form'], type: 'read', readVariables },
    ),
  );
  await page.getByText('Next').click();
  await expect(page.getByRole('textbox', { name: 'Name' })).toHaveValue('Ann');
  // The type of the form is not visible on the page, so the button copies it into the title, where
  // the test can read it.
  await page.getByText('Tell').click();
  await expect(page).toHaveTitle('edit');
});
