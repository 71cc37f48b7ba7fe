/*
 * Signs in, loses the network, places twelve orders and checks that each stands at the top of the
 * list at once. Back online, it changes the password and checks that the orders are still there
 * and the message is in view.
 */
import { expect, test } from '@playwright/test';
import { serveOrders } from './test-project.ts';

// A small screen, so that twelve orders do not fit and the checks of what is in view mean
// something.
test.use({ viewport: { width: 390, height: 760 } });

for (const build of ['web', 'phone'] as const) {
  test(`an order without a network stands in the list at once, ${build}`, async ({
    page,
    context,
  }) => {
    const project = await serveOrders();
    const answer = (name: string, text: string) => page.getByRole('textbox', { name }).fill(text);
    const press = (name: string) => page.getByRole('button', { name, exact: true }).click();
    const orders = page.getByRole('listitem');
    await page.goto(project[build]);
    await answer('E-mail', 'lea@atelier-nord.example');
    await answer('Password', 'Workshop-1');
    await press('Sign in');
    // What the next page needs has come by then.
    await press('New order');
    await page.goBack();

    await context.setOffline(true);
    for (let count = 1; count <= 12; count++) {
      await press('New order');
      await answer('Part', `Filter ${count}`);
      await press('Order');
      // Waiting for the count in every round makes sure that the list is back before the next
      // order begins. The newest comes first, so "Filter 12" ends on top.
      await expect(orders).toHaveCount(count);
      await expect(orders.first()).toContainText(`Filter ${count}`);
    }
    await expect(orders.first()).toContainText('Waits for a network');
    // Being in the list is not enough: the page also has to be scrolled to where the new order can
    // be seen.
    await expect(orders.first()).toBeInViewport({ ratio: 0.9 });
    await context.setOffline(false);

    // The message comes with the page, before its list has made it longer than the screen.
    await press('Change password');
    await answer('Current password', 'Workshop-1');
    await answer('New password', 'Workshop-2');
    await press('Change');
    await expect(orders).toHaveCount(12);
    await expect(page.getByText('Your password is changed.')).toBeInViewport({ ratio: 1 });
    await project.close();
  });
}
