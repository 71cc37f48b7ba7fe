/*
 * Walks through the application by keys alone and checks what a screen reader would be told on the
 * way. After a step the test polls the browser's accessibility tree until the focus is where it
 * should be. It opens and closes dialogs, takes and removes pictures, finishes a visit and
 * searches a list. News that come without a move of the focus are looked for in status regions
 * instead.
 */
import { expect, test } from '@playwright/test';
import { findBrowser } from '../../scripts/browser.mjs';
import { serveProject } from './test-project.ts';
import type { TestProject } from './test-project.ts';

// The two flags give Chromium a made-up camera and grant access to it without a prompt.
test.use({
  locale: 'en-GB',
  viewport: { width: 390, height: 760 },
  launchOptions: {
    executablePath: findBrowser(),
    args: ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'],
  },
});

let project: TestProject;
test.beforeAll(async () => (project = await serveProject()));
test.afterAll(() => project.close());

for (const build of ['web', 'phone'] as const) {
  test(`whoever works by keys alone hears where he is, ${build}`, async ({ page }) => {
    test.slow();
    const session = await page.context().newCDPSession(page);
    /** The alert around the focus, and what has the focus, as the browser tells it to a screen reader. */
    const listen = async (): Promise<string> => {
      // The document itself can hold the focus, so RootWebArea is left out. An alertdialog is kept
      // without the focus, since that lies on a button inside it. Nodes are parted by ' | ', and
      // empty parts drop out: 'alertdialog · Remove · Do you want to remove this … | button · OK'.
      const { nodes } = await session.send('Accessibility.getFullAXTree');
      return nodes
        .filter(
          ({ ignored, role, properties }) =>
            !ignored &&
            role?.value !== 'RootWebArea' &&
            (role?.value === 'alertdialog' ||
              properties?.some(({ name, value }) => name === 'focused' && value.value)),
        )
        .map(({ role, name, description }) =>
          [role, name, description].flatMap((each) => (each?.value as string) || []).join(' · '),
        )
        .join(' | ');
    };
    const hear = (text: string | RegExp) =>
      expect.poll(listen, { timeout: 10_000 }).toMatch(new RegExp(text));
    const press = (name: string) =>
      page.getByRole('button', { name, exact: true }).last().press('Enter');
    const take = async (count: number): Promise<void> => {
      await press('Take');
      await hear(build === 'web' ? 'dialog · Take Picture' : 'dialog · Take a picture');
      await press('Take the picture');
      // On the web a picture has to be confirmed; on the phone it is taken at once. Either way the
      // focus must return to 'Take', where the round began.
      if (build === 'web') {
        await hear('button · OK');
        await press('OK');
      }
      await hear('button · Take');
      await expect(page.getByRole('button', { name: 'Remove' })).toHaveCount(count);
    };

    await page.goto(project[build]);
    await press('Menu');
    await hear('dialog · Atelier Nord');
    await page.keyboard.press('Escape');
    await page.getByText('Boiler, change the filter').click();
    await take(1);
    await take(2);
    await press('Show');
    await hear('dialog · Pictures');
    await page.keyboard.press('Escape');
    // Two pictures are removed in turn. After the first, the focus goes to a button of the one
    // that is left; after the second, only 'Take' remains. The anchors in the pattern also make
    // sure that no alertdialog is open any more.
    for (const next of [build === 'web' ? 'Show' : 'Mark the picture', 'Take']) {
      await press('Remove');
      await hear(/alertdialog · Remove · Do you want to remove this.* \| button · OK/);
      await press('OK');
      await hear(`^button · ${next}$`);
    }
    await (build === 'web' ? page.goBack() : press('Previous page'));
    await hear("heading · Today's round");
    await page.getByRole('button', { name: 'More actions: 10:15, Boiler' }).press('Enter');
    await hear('dialog · What about this visit?');
    await press('Finish');
    await hear('button · 13:30, Heat pump');
    const hearNews = (text: string) =>
      expect(page.getByRole('status').filter({ hasText: text })).toHaveCount(1);
    await hearNews('Entries: 3');
    await press('Customers');
    await page.getByPlaceholder('Search by name').fill('bou');
    await hearNews('Entries: 1');
    await page.getByPlaceholder('Search by name').fill('boat');
    await hearNews('Nothing to show');
  });
}
