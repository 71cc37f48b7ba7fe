/*
 * Runs the player against small projects and checks its starts, back presses, drawers, notices for
 * what cannot be shown, and memory. Tests hand their pages to open, which serves them and goes to
 * the address of the build; without pages, serveProject decides what is served. Blocked routes and
 * waits for console messages are set up before open, because the load itself can trigger them. The
 * locale is French, so the player's notices are matched in that language. Service workers are not
 * blocked here, since the first test starts the application offline.
 */
import { devices, expect, test } from '@playwright/test';
import type { Page } from '@playwright/test';
import {
  button,
  isApplicationKept,
  link,
  page as pageOf,
  piece,
  serveProject,
  visits,
} from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

test.use({ ...devices['Pixel 7'], locale: 'fr-FR' });

let project: TestProject;

async function open(
  page: Page,
  build: 'web' | 'phone',
  pages?: Piece[],
  settings?: object,
): Promise<void> {
  project = await serveProject(pages, settings);
  await page.goto(project[build]);
}

test.afterEach(() => project.close());

test.describe('on a phone', () => {
  test('starts without a connection, after a single visit', async ({ page, context }) => {
    // The wait is started before the page opens and awaited later, so the message can't slip by in
    // between.
    const failure = page.waitForEvent('console', (message) =>
      message.text().includes('cannot be kept'),
    );
    await open(page, 'phone');
    await expect(page).toHaveURL(/dynamic-page/);
    await expect(page.getByText('4 à faire')).toBeVisible();
    await expect(page.getByText('Oven, yearly check')).toBeVisible();
    // The network goes before the application is kept, and comes back.
    await context.setOffline(true);
    await failure;
    await context.setOffline(false);
    // The list tells how many entries have come, which it doesn't after a start.
    const shown = await page.locator('app-dynamic-page').innerText();
    const text = shown.replace(/Éléments : \d+\n/, '');
    // Going offline before this turns true could leave the next start without its files. The
    // longer limit gives the player time to try again after the failure.
    await expect.poll(() => page.evaluate(isApplicationKept), { timeout: 45_000 }).toBe(true);

    await context.setOffline(true);
    await page.goto(project.phone);
    await expect(page.locator('app-dynamic-page')).toHaveText(text, { useInnerText: true });
  });

  test('says that the first load needs a connection', async ({ page }) => {
    await page.route('**/get-config-info-prod/**', (route) => route.abort());
    await open(page, 'phone');
    await expect(page.getByRole('alert')).toContainText(
      'Pas de connexion internet. Merci de vous connecter et de réessayer.',
    );
    await expect(page).toHaveURL(/loading-page$/);
  });

  test('restarts in the same document', async ({ page }) => {
    // The player evaluates this text when the button is pressed. The last argument asks for DEV,
    // where the company name reads "Atelier Nord (test)".
    const reload = `StaticDecoder.createClass('Link', {}).getService('configReloadService')
      .launchReload('ConfigManagerMultiLoadCode', 'maintenance01', 'DEV')`;
    await open(page, 'phone', [
      pageOf('home', [
        piece('Label', { text: '%%company%%' }),
        button('Reload', piece('ExecuteExpression', { expression: reload })),
      ]),
    ]);
    await expect(page.getByText('Atelier Nord')).toBeVisible();
    // The mark lives on the global object of this document, so a real page load would wipe it. The
    // single router outlet checked below shows that the restart left no second application beside
    // the first.
    await page.evaluate(() => Object.assign(globalThis, { isSameDocument: true }));

    await page.getByText('Reload').click();
    await expect(page.getByText('Atelier Nord (test)')).toBeVisible();
    expect(await page.evaluate(() => 'isSameDocument' in globalThis)).toBe(true);
    await expect(page.locator('app-router-outlet')).toHaveCount(1);
  });

  test('shows toasts one below the other', async ({ page }) => {
    const toasts = ['Saved', 'Sent'].map((text) => piece('DisplayToast', { text }));
    await open(page, 'phone', [pageOf('home', [button('Go', ...toasts)])]);
    await page.getByText('Go').click();
    // Both boxes are measured together, while both toasts show. If Saved starts at 20 and is 40
    // high, Sent must start below 60.
    const [saved, sent] = await Promise.all(
      ['Saved', 'Sent'].map((text) => page.getByText(text).boundingBox()),
    );
    expect(saved!.y + saved!.height).toBeLessThan(sent!.y);
  });

  test('closes the drawer with the first back press, itself with the second', async ({ page }) => {
    // The visit to home puts a page behind menu in the history. Closing has to pass over it, which
    // is why the second press ends at about:blank, where the tab began.
    await open(page, 'phone', [
      pageOf('home', [link('Go', 'menu')]),
      pageOf('menu', [button('Open', piece('OpenDrawer', { route: 'drawer' }))], {
        menu: true,
        backButtonBehavior: 'closeApp',
      }),
      pageOf('drawer', [piece('Label', { text: 'In the drawer' })]),
    ]);
    await page.getByText('Go').click();
    await page.getByText('Open').click();
    await expect(page.getByText('In the drawer')).toBeVisible();

    await page.goBack();
    await expect(page.getByText('In the drawer')).toBeHidden();
    await expect(page).toHaveURL(/menu$/);
    // The application is leaving, so a failed navigation is let pass, and the address checked next
    // decides.
    await page.goBack().catch(() => null);
    await expect(page).toHaveURL('about:blank');
  });

  test('shows what the back button changes on its page', async ({ page }) => {
    // The sum comes before the event, because the label is evaluated anew when the event arrives.
    // With nothing stored the label falls back to 0. The first press can give 1 if the missing
    // value is null, since null + 1 is 1, while undefined + 1 would be NaN.
    const actions = [
      'transferService.addFlowData("f", { n: transferService.readFlowData("f", "n") + 1 }, false)',
      'transferService.sendDynamicEvent({ type: "UpdateElementsDisplay" })',
    ].map((expression) => piece('ExecuteExpression', { expression }));
    const evalText = '`pressed ${transferService.readFlowData("f", "n") ?? 0}`';
    await open(page, 'phone', [
      pageOf('home', [piece('Label', { evalText, updateOnEvent: true })], {
        backButtonBehavior: 'executeActions',
        backButtonActionList: piece('ActionList', { actions }),
      }),
    ]);
    await expect(page.getByText('pressed 0')).toBeVisible();
    // Several presses in a row show that the way back is caught again after each one and that the
    // page stays.
    for (const count of [1, 2, 3, 4]) {
      await page.goBack();
      await expect(page.getByText(`pressed ${count}`)).toBeVisible({ timeout: 3000 });
    }
  });

  test('the way back is for the page again once the drawer was left by hand', async ({ page }) => {
    await open(page, 'phone', [
      pageOf('home', [link('Go', 'menu')]),
      pageOf('menu', [button('Open', piece('OpenDrawer', { route: 'drawer' }))], { menu: true }),
      pageOf('drawer', [link('Other', 'other')]),
      pageOf('other', [piece('Label', { text: 'Another page' })]),
    ]);
    await page.getByText('Go').click();
    await page.getByText('Open').click();
    await expect(page.getByText('Other')).toBeVisible();
    // Ten pixels from the right edge is beside the drawer: on a screen 412 wide the click is at
    // 402. Closing this way must also undo what opening did to the way back, or the next press
    // would be spent on a drawer that is gone.
    await page.mouse.click(page.viewportSize()!.width - 10, 300);
    await expect(page.getByText('Other')).toBeHidden();
    await page.goBack();
    await expect(page).toHaveURL(/home$/);

    await page.getByText('Go').click();
    await page.getByText('Open').click();
    await page.getByText('Other').click();
    await expect(page.getByText('Another page')).toBeVisible();
    // The link was followed out of the drawer, so back must lead to menu, the page beneath it, in
    // one step.
    await page.goBack();
    await expect(page).toHaveURL(/menu$/);
  });

  test('a page without a menu has no drawer, and the way back is still its own', async ({
    page,
  }) => {
    const warning = page.waitForEvent('console', (message) =>
      message.text().includes('no drawer on the page visit'),
    );
    await open(page, 'phone', [
      pageOf('home', [link('Go', 'visit')]),
      pageOf('visit', [button('Open', piece('OpenDrawer', { route: 'home' }))]),
    ]);
    await page.getByText('Go').click();
    await page.getByText('Open').click();
    await warning;
    // The drawer that could not open must not use up a press, so a single step leads home.
    await page.goBack();
    await expect(page).toHaveURL(/home$/);
  });
});

for (const { build, missing } of [
  { build: 'web', missing: 'main-*.js' },
  { build: 'web', missing: 'environment.json' },
  { build: 'phone', missing: 'main-*.js' },
] as const) {
  test(`says that it cannot start without ${missing}, ${build}`, async ({ page }) => {
    // The route is set before the page opens, so the very first request for the file already
    // fails.
    await page.route(`**/${missing}`, (route) => route.abort());
    await open(page, build);
    await expect(page.getByRole('alert')).toContainText("L'application n'a pas pu démarrer.");
  });
}

for (const build of ['web', 'phone'] as const) {
  test(`a page that cannot be shown says so, ${build}`, async ({ page }) => {
    // The first target is a kind of page that the player doesn't know, the second a modal reached
    // by an ordinary link. The notice names the route in both cases, and the way back from it must
    // still work.
    await open(page, build, [
      pageOf('home', [link('Go', 'broken'), link('Ask', 'modal')]),
      piece('PageNewer', { route: 'broken', loginProtected: false }),
      pageOf('modal', [], { pageType: 'PageModal' }),
    ]);
    await page.getByText('Go').click();
    const notice = page.getByRole('alert');
    await expect(notice).toHaveText('La page demandée (broken) ne peut pas être affichée');
    await page.goBack();
    await page.getByText('Ask').click();
    await expect(notice).toHaveText('La page demandée (modal) ne peut pas être affichée');
  });

  test(`a page for a newer player does all that this one understands, ${build}`, async ({
    page,
  }) => {
    const toast = (text: string, executionConditions: Piece[] = []) =>
      piece('DisplayToast', { text, executionConditions });
    const elements = [piece('Label', { evalText: 'pageData.document.place' })];
    // Each unknown part has its own effect. The element Newer is passed over, the action SaveNewer
    // reports a problem and keeps the Link behind it from running, and the unknown condition holds
    // back its own toast but not the next. Both lists read the same table, so a single Bakery
    // means that the one with the unknown filter stayed empty.
    await open(
      page,
      build,
      [
        pageOf('home', [
          piece('Newer'),
          button('Save', piece('SaveNewer'), piece('Link', { route: 'other' })),
          button('Ask', toast('Unasked', [piece('ConditionNewer')]), toast('Next')),
          piece('ListBasic', { database: 'visit', filters: [piece('FilterNewer')], elements }),
          piece('ListBasic', { database: 'visit', elements }),
        ]),
        pageOf('other', []),
      ],
      visits,
    );
    await expect(page.getByText('Bakery')).toHaveCount(1);
    await page.getByText('Save').click();
    await expect(page.getByText('Un problème est survenu')).toBeVisible();
    await expect(page).toHaveURL(/home$/);
    await page.getByText('Ask').click();
    await expect(page.getByText('Next')).toBeVisible();
    await expect(page.getByText('Unasked')).toBeHidden();
  });

  test(`page changes leave nothing behind, ${build}`, async ({ page, context }) => {
    // Even indexes give labels that listen to events, odd ones give links to the other page. That
    // makes 100 of each, which is why at least 100 subscriptions are expected later.
    const many = (route: string): Piece[] =>
      Array.from({ length: 200 }, (_, index) =>
        index % 2
          ? link(`${index}`, route)
          : piece('Label', { evalText: `${index}`, updateOnEvent: true, dynamicCondition: 'true' }),
      );
    // Evaluating this label puts the service on the global object, where countSubscriptions can
    // read its observers.
    const witness = piece('Label', { evalText: 'globalThis.transferService = transferService' });
    const pages = [pageOf('a', [witness, ...many('b')]), pageOf('b', many('a'))];
    await open(page, build, pages);
    const session = await context.newCDPSession(page);
    await session.send('Performance.enable');

    const changePages = async (count: number): Promise<void> => {
      for (let change = 0; change < count; change++) {
        const address = page.url();
        // A press by the test driver would keep the button in memory.
        await page.evaluate(() => document.querySelector('button')?.click());
        await expect(page).not.toHaveURL(address);
      }
    };
    const count = async (): Promise<number[]> => {
      // Garbage is collected first, so the numbers cover what something still refers to. The
      // result follows the order of the names: nodes, then listeners.
      await session.send('HeapProfiler.collectGarbage');
      const { metrics } = await session.send('Performance.getMetrics');
      return ['Nodes', 'JSEventListeners'].map(
        (wanted) => metrics.find(({ name }) => name === wanted)?.value ?? 0,
      );
    };

    const countSubscriptions = (): Promise<number> =>
      page.evaluate('transferService.events.observers.length');

    await expect(page).toHaveURL(/a$/);
    // An even number of changes ends on page a again, as the ten below do, so the same page is
    // measured both times. The first four let things that are loaded once settle before the base
    // is taken.
    await changePages(4);
    const [nodes, listeners] = await count();
    const subscriptions = await countSubscriptions();
    expect(subscriptions).toBeGreaterThanOrEqual(100);
    await changePages(10);
    // Ten pages left behind would be thousands.
    await expect.poll(async () => (await count())[0]).toBeLessThan(nodes + 100);
    expect((await count())[1]).toBeLessThan(listeners + 50);
    expect(await countSubscriptions()).toBe(subscriptions);
  });
}
