/*
 * Checks who gets in, with what, and what stays on the device afterwards. Most of the tests play
 * the sample project with its sign-in, while the last two build small projects from pieces to
 * reach a single check. The servers of the running test are in the shared `project`, which the
 * hook closes, so each test has to fill it before it opens a page. Several tests first sign in
 * with a network and then take it away, since the device can only recognise whom it has seen
 * accepted.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import type { Switch } from '../../peers/journal.ts';
import {
  button,
  isApplicationKept,
  link,
  page as pageOf,
  piece,
  serveOrders,
  serveProject,
} from './test-project.ts';
import type { TestProject } from './test-project.ts';

let project: TestProject;
test.slow();
test.afterEach(() => project.close());

const newPassword = 'Chosen-1';

/**
 * Completes the name to a full address and returns after the click. It doesn't wait for success,
 * as the tests use it for refusals too.
 */
async function signIn(page: Page, name: string, password: string): Promise<void> {
  await page.getByRole('textbox', { name: 'E-mail' }).fill(`${name}@atelier-nord.example`);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await page.getByRole('button', { name: 'Sign in' }).click();
}

/** A sign-in computes for a while, and a busy machine for longer. */
const expectOrders = (page: Page) =>
  expect(page.getByText('Your orders')).toBeVisible({ timeout: 20_000 });

/** All that the browser keeps in the clear. */
const readSettings = (page: Page) => page.evaluate(() => JSON.stringify({ ...localStorage }));

for (const build of ['web', 'phone'] as const) {
  test(`a temporary password is replaced at the first sign-in, ${build}`, async ({ page }) => {
    project = await serveOrders();
    await page.goto(project[build]);
    await signIn(page, 'noah', 'Welcome-1');

    const dialog = page.getByRole('dialog');
    const save = dialog.getByRole('button', { name: 'Save' });
    // The dialog must outlast every way of leaving it. Escape comes twice because a browser may
    // let a page refuse the first one and close the dialog at the second. If it did close, filling
    // its field below would fail.
    await page.keyboard.press('Escape');
    await page.keyboard.press('Escape');
    await page.mouse.click(5, 5);
    // Both passwords have eight characters, so it isn't the length that keeps Save disabled here:
    // "abcdefgh" lacks the capital, the digit and the hyphen of "Chosen-1".
    await dialog.getByRole('textbox').fill('abcdefgh');
    await expect(save).toBeDisabled();
    await dialog.getByRole('textbox').fill(newPassword);
    await save.click();
    await expectOrders(page);

    await page.reload();
    await expectOrders(page);
  });
}

test('a browser keeps neither tokens nor what was typed in secret in the clear', async ({
  page,
}) => {
  project = await serveOrders();
  const logged: string[] = [];
  // Listens before the first page is opened, so that messages from the start of the application
  // count as well.
  page.on('console', (message) => logged.push(message.text()));
  await page.goto(project.web);
  await signIn(page, 'lea', 'Workshop-1');
  await expectOrders(page);
  await page.getByText('Change password').click();
  await page.getByRole('textbox', { name: 'Current password' }).fill('Workshop-1');
  await page.getByRole('textbox', { name: 'New password' }).fill(newPassword);
  await page.getByRole('button', { name: 'Change', exact: true }).click();
  await expect(page.getByText('Your password is changed.')).toBeVisible();

  const kept = (await readSettings(page)) + logged.join();
  // Shows that the settings and messages were really read. On an empty text, the checks for
  // secrets below would pass without proving anything.
  expect(kept).toContain('lea@atelier-nord.example');
  // Each token begins so, which is its header in Base64.
  for (const secret of ['Workshop-1', newPassword, 'eyJ']) {
    expect(kept).not.toContain(secret);
  }
});

test('a forgotten password is replaced with the code that was sent', async ({ page }) => {
  project = await serveOrders();
  const mail: string[] = [];
  const log = console.log;
  // The servers run in the process of the test, so what they print passes through here, including
  // the message with the code.
  console.log = (text: string) => mail.push(text);
  try {
    await page.goto(project.web);
    await page.getByRole('textbox', { name: 'E-mail' }).fill('lea@atelier-nord.example');
    await page.getByRole('button', { name: 'Forgotten password' }).click();
    const dialog = page.getByRole('dialog');
    // The dialog has to be there before the mail is read: the next line looks into `mail` just
    // once and doesn't try again.
    await expect(dialog).toBeVisible();
    // Takes the first run of twelve capitals or digits. `join` puts commas between the messages,
    // so a run can't reach from one into the next. Without a match this throws, and `finally`
    // still restores the console.
    await dialog.getByRole('textbox', { name: 'Code' }).fill(/[A-Z\d]{12}/.exec(mail.join())![0]);
    await dialog.getByRole('textbox', { name: 'New password' }).fill(newPassword);
    await dialog.getByRole('button', { name: 'Save' }).click();
    await expect(page.getByText('Your password is changed.')).toBeVisible();
  } finally {
    // Later tests may run in the same process and would otherwise print into this list.
    console.log = log;
  }
  await signIn(page, 'lea', newPassword);
  await expectOrders(page);
});

test('offline, a day later, a user gets in with his password and finds what he stored', async ({
  page,
  context,
}) => {
  project = await serveOrders();
  await page.goto(project.phone);
  await signIn(page, 'lea', 'Workshop-1');
  await page.getByText('New order').click();
  await page.getByRole('textbox', { name: 'Part' }).fill('Oil filter');
  await page.getByRole('button', { name: 'Order' }).click();
  await expect(page.getByText('Oil filter')).toBeVisible();
  // The reload below happens without a network and succeeds only when the service worker can
  // answer for the whole application. Going offline earlier would leave an empty page.
  await expect.poll(() => page.evaluate(isApplicationKept), { timeout: 45_000 }).toBe(true);

  await context.setOffline(true);
  // Moves the clock by 86,400,000 milliseconds, which is one day, without waiting. Whatever is
  // valid for less than that has run out.
  await page.clock.setSystemTime(Date.now() + 24 * 60 * 60 * 1000);
  await page.reload();
  // An empty password gets a message of its own. The two tries after it, a wrong password for Lea
  // and her right one under Noah's name, get the same answer, which doesn't tell which half was
  // wrong.
  await signIn(page, 'lea', '');
  await expect(page.getByText('Write your address and your password.')).toBeVisible();
  await signIn(page, 'lea', 'Workshop-2');
  await expect(page.getByText('this device doesn’t know you')).toBeVisible();
  await signIn(page, 'noah', 'Workshop-1');
  await expect(page.getByText('this device doesn’t know you')).toBeVisible();
  await signIn(page, 'lea', 'Workshop-1');
  await expect(page.getByText('Oil filter')).toBeVisible();
});

test('who is still signed in finds his pages when the network goes', async ({ page, context }) => {
  // The inner quotes belong to the values, which are expressions: without them the address would
  // not be a text.
  const check = piece('CheckCondition', {
    type: 'UserAuthenticatedCognito',
    username: "'lea@atelier-nord.example'",
    password: "'Workshop-1'",
  });
  // "Sign in" checks the password before it leads on, while "Open" goes straight to the protected
  // page. So "Open" works only for somebody who is still signed in.
  const pages = [
    pageOf('home', [
      button('Sign in', check, piece('Link', { route: 'orders', queueOrder: 1 })),
      link('Open', 'orders'),
    ]),
    pageOf('orders', [piece('Label', { text: 'Your orders' })], { loginProtected: true }),
  ];
  project = await serveProject(pages, {
    loginPage: 'home',
    useCustomLoginTest: true,
    loginTest: 'accessStoreService.getCognitoIsConnected()',
    cognitoIdentity: piece('CognitoIdentity', {
      userPoolId: 'eu-west-1_FieldUser',
      clientId: 'applicationplayer000000001',
    }),
  });
  await page.goto(project.web);
  await page.getByText('Sign in').click();
  await expectOrders(page);

  // From now on the browser has no file of earlier visits, as after an update of the player.
  await page.route('**', (route) => route.continue());
  await page.goto(project.web);
  await expect(page.getByText('Open')).toBeVisible();
  // Waits until requests have ceased for half a second, so that what the application fetches ahead
  // is there. "orders" has not been opened since this start and must come without a network.
  await page.waitForLoadState('networkidle');
  await context.setOffline(true);
  await page.getByText('Open').click();
  await expectOrders(page);
});

test('HTTP Basic: who was accepted gets in without the server, until he is refused', async ({
  page,
  context,
}) => {
  // Builds a button that checks one password and then has six toasts, three ways times two
  // results. Each has a condition on the result of this check, found by its id, so the text that
  // appears names the case, such as "offline-success".
  const check = (password: string) =>
    button(
      `With ${password}`,
      piece('CheckCondition', {
        id: password,
        type: 'UserAuthenticatedBasic',
        username: "'lea'",
        password: `'${password}'`,
        checkUrl: 'http://back-end.test/me',
      }),
      ...['online', 'offline', 'timeout'].flatMap((way) =>
        ['success', 'error'].map((result) =>
          piece('DisplayToast', {
            text: `${way}-${result}`,
            queueOrder: 1,
            executionConditions: [
              piece('ExecutionCondition', {
                type: 'resultWithIdHasResultAndComplement',
                actionId: password,
                result,
                resultComplement: `${way}-${result}`,
              }),
            ],
          }),
        ),
      ),
    );
  project = await serveProject([pageOf('home', [check('Workshop-1'), check('Workshop-2')])]);
  // The host of the check doesn't exist. The request is sent on to the local servers, which decide
  // about the password.
  await page.route('http://back-end.test/me', (route) =>
    route.continue({ url: `${project.peers}/identity/cup` }),
  );
  // Each expected text differs from the one before it, so a toast left over from the previous
  // press can't satisfy the next check.
  const result = page.getByRole('status');
  const press = (password: string) => page.getByText(`With ${password}`).click();
  // Sends the whole list of switches. A call without arguments sends an empty one, which ends the
  // failure that was set before.
  const switchServer = (...switches: Switch[]) =>
    page.request.put(`${project.peers}/journal/switches`, { data: switches });

  await page.goto(project.web);
  await press('Workshop-1');
  await expect(result).toHaveText('online-success');

  // On the next visit, the network goes before anybody has signed in.
  await page.reload();
  await expect(page.getByText('With Workshop-1')).toBeVisible();
  await page.waitForLoadState('networkidle');
  await context.setOffline(true);
  await press('Workshop-1');
  await expect(result).toHaveText('offline-success');
  await press('Workshop-2');
  await expect(result).toHaveText('offline-error');
  await context.setOffline(false);

  // A refusal followed by an acceptance leaves Lea known to the device, as the failing server
  // below shows.
  await press('Workshop-2');
  await expect(result).toHaveText('online-error');
  await press('Workshop-1');
  await expect(result).toHaveText('online-success');
  // A server that answers with 500 has not refused anybody, so the earlier acceptance counts as it
  // does without a network.
  await switchServer({ path: '/identity/cup', status: 500 });
  await press('Workshop-1');
  await expect(result).toHaveText('offline-success');

  await switchServer();
  // This time the refusal comes last. It ends what the device remembered, so even the right
  // password fails once the network is gone.
  await press('Workshop-2');
  await expect(result).toHaveText('online-error');
  await context.setOffline(true);
  await press('Workshop-1');
  await expect(result).toHaveText('offline-error');
});
