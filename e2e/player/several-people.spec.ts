/*
 * Lets two people take turns at one page of each build and checks that an order leaves under the
 * name of its writer, with a network or without. Each test starts servers of its own and puts them
 * into the shared `project`, which `readSenders` and the closing hook read, so `serveOrders` has
 * to come first. The tests watch the page to know when a step is over, and at the end they compare
 * the journal of the servers, which shows what really arrived and for whom.
 */
import { expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import { readFile, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { JournalEntry } from '../../peers/journal.ts';
import { serveOrders } from './test-project.ts';
import type { TestProject } from './test-project.ts';

let project: TestProject;
test.slow();
// The hook runs after a failed test too, so the ports and the temporary folder don't outlive it.
test.afterEach(() => project.close());

/**
 * Without `exact`, a name also matches as a part of a longer one: "Order" would find "New order"
 * as well, and "Change" would find "Change password".
 */
const press = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click();

/**
 * Returns after the click, not after the answer, because some callers expect a refusal. Each
 * caller has to wait for the outcome itself.
 */
async function signIn(page: Page, name: string, password: string): Promise<void> {
  await page.getByRole('textbox', { name: 'E-mail' }).fill(name);
  await page.getByRole('textbox', { name: 'Password' }).fill(password);
  await press(page, 'Sign in');
}

const expectOrders = (page: Page) =>
  expect(page.getByText('Your orders')).toBeVisible({ timeout: 20_000 });

/**
 * Waits until the part is on the page, which doesn't mean that it was sent: the same helper serves
 * without a network. Whoever needs it sent also waits for "Waits for a network" to go.
 */
async function order(page: Page, part: string): Promise<void> {
  await press(page, 'New order');
  await page.getByRole('textbox', { name: 'Part' }).fill(part);
  await press(page, 'Order');
  await expect(page.getByText(part)).toBeVisible();
}

/** Who sent which part, as the back end reads it. */
async function readSenders(page: Page): Promise<string[]> {
  const journal = await page.request.get(`${project.peers}/journal`);
  return ((await journal.json()) as JournalEntry[])
    .filter(({ method, url }) => method === 'POST' && url.includes('/part_order'))
    .map(({ headers, body }) => {
      // A token is three Base64url parts joined by dots, and the claims are the middle one. The
      // leading comma skips all that stands before the first dot.
      const [, claims] = String(headers['authorization']).split('.');
      const { sub } = JSON.parse(Buffer.from(claims, 'base64url').toString()) as { sub: string };
      // From {"part":"Belt"} the pattern takes Belt: it passes over the colon and the quote, then
      // reads letters, digits, underscores and spaces. A body without a part gives "undefined" in
      // the text, so the comparison fails visibly.
      return `${sub}: ${/"part"[^"]*"?([\w ]+)/.exec(JSON.stringify(body))?.[1]}`;
    });
}

for (const build of ['web', 'phone'] as const) {
  test(`each order leaves under the name of who wrote it, also without a network, ${build}`, async ({
    page,
    context,
  }) => {
    project = await serveOrders();
    await page.goto(project[build]);
    await signIn(page, 'lea', 'Workshop-1');
    await expectOrders(page);
    await press(page, 'Sign out');
    await signIn(page, 'noah', 'Welcome-1');
    const dialog = page.getByRole('dialog');
    await dialog.getByRole('textbox').fill('Chosen-1');
    await dialog.getByRole('button', { name: 'Save' }).click();
    await expectOrders(page);
    await order(page, 'Belt');
    // Belt has to be away before Noah leaves, so that the part without a network starts with
    // nothing of his outstanding.
    await expect(page.getByText('Waits for a network')).toHaveCount(0);
    await press(page, 'Sign out');

    await context.setOffline(true);
    // The chosen password counts here, too, and the one that others know does not.
    await signIn(page, 'noah', 'Welcome-1');
    await expect(page.getByText('this device doesn’t know you')).toBeVisible();
    await signIn(page, 'noah', 'Chosen-1');
    await expect(page.getByText('Belt')).toBeVisible();
    await press(page, 'Sign out');
    await signIn(page, 'lea', 'Workshop-1');
    await expectOrders(page);
    await order(page, 'Filter');
    // Belt is Noah's and must not show in Lea's list. Since `order` has just seen Filter there,
    // the list is known to be drawn, and the zero doesn't come from an empty page.
    await expect(page.getByText('Belt')).toHaveCount(0);
    await context.setOffline(false);
    await order(page, 'Gasket');
    await expect(page.getByText('Waits for a network')).toHaveCount(0);
    // Sorting makes the order of arrival irrelevant. The whole list is compared, so an order that
    // was sent twice would fail here as well.
    expect((await readSenders(page)).sort()).toEqual(['lea: Filter', 'lea: Gasket', 'noah: Belt']);

    await press(page, 'Change password');
    await page.getByRole('textbox', { name: 'Current password' }).fill('Workshop-1');
    await page.getByRole('textbox', { name: 'New password' }).fill('Workshop-2');
    await press(page, 'Change');
    await expect(page.getByText('Your password is changed.')).toBeVisible();
    // The password was changed with a network, and the device must have taken note: without one,
    // the old password is refused and the new one opens the list.
    await context.setOffline(true);
    await press(page, 'Sign out');
    await signIn(page, 'lea', 'Workshop-1');
    await expect(page.getByText('this device doesn’t know you')).toBeVisible();
    await signIn(page, 'lea', 'Workshop-2');
    await expect(page.getByText('Gasket')).toBeVisible();
    await context.setOffline(false);

    // Nobody goes on in her name, not after a restart either.
    await press(page, 'Sign out');
    await page.reload();
    await expect(page.getByRole('button', { name: 'Sign in' })).toBeVisible();
    // Opening the address of the orders directly must lead to the sign-in too, not past it.
    await page.goto(`${project[build]}main/dynamic-page/orders`);
    await expect(page.getByRole('button', { name: 'Sign in' })).toBeVisible();
  });

  test(`what somebody ordered under two names comes together, ${build}`, async ({
    page,
    context,
  }) => {
    project = await serveOrders();
    // A project may have named databases after what people typed.
    const file = join(project.folder, 'pages/sign-in.json');
    const signInPage = await readFile(file, 'utf8');
    const typed = "accessStoreService.getData('login', 'static').toLowerCase()";
    // With this expression "lea" stays as it is, while "Lea@atelier-nord.example" becomes
    // "lea@atelier-nord.example": one person, two names.
    const older = signInPage.replaceAll('accessStoreService.getCognitoUsername()', typed);
    await writeFile(file, older.replace('key": "names', 'key": "others'));
    await page.goto(project[build]);
    for (const [name, part] of [
      ['lea', 'Belt'],
      ['Lea@atelier-nord.example', 'Filter'],
    ]) {
      await signIn(page, name, 'Workshop-1');
      await expectOrders(page);
      // Without a network the order has to be stored on the device first, under the name that was
      // typed at this sign-in.
      await context.setOffline(true);
      await order(page, part);
      await context.setOffline(false);
      await press(page, 'Sign out');
    }

    // The servers read the project afresh at each load, so the reload brings the usual page back.
    // The next sign-in then has to find the orders of both names.
    await writeFile(file, signInPage);
    await page.reload();
    await signIn(page, 'lea', 'Workshop-1');
    await expect(page.getByText('Belt')).toBeVisible({ timeout: 20_000 });
    await expect(page.getByText('Filter')).toBeVisible();
    await expect(page.getByText('Waits for a network')).toHaveCount(0);
    expect((await readSenders(page)).sort()).toEqual(['lea: Belt', 'lea: Filter']);
  });
}
