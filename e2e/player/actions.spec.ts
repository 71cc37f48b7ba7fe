/*
 * Drives a served test project in a browser and checks what its actions do: queues, modals, links,
 * the device log and calls to the back end. A test describes its pages as pieces; open serves
 * them, loads the web or the phone build, and keeps the project in a shared variable that the hook
 * after a test closes. The tests for the back end also give the project its headers and put the
 * back end's address into the page. They then read the journal of the peers to see which requests
 * arrived.
 */
import { devices, expect, test } from '@playwright/test';
import type { Locator, Page } from '@playwright/test';
import type { JournalEntry, Switch } from '../../peers/journal.ts';
import { button, flow, page as pageOf, piece, serveProject } from './test-project.ts';
import type { Piece, TestProject } from './test-project.ts';

// Holds for both builds, so the web build is shown on a phone's screen as well.
test.use({ ...devices['Pixel 7'] });

let project: TestProject;

/**
 * Call it once per test: a second call would overwrite the shared project, and the hook would
 * close only the later one.
 */
async function open(
  page: Page,
  build: 'web' | 'phone',
  pages: Piece[],
  settings?: object,
): Promise<void> {
  project = await serveProject(pages, settings);
  await page.goto(project[build]);
}

test.afterEach(() => project.close());

const toast = (text: string, settings?: object) => piece('DisplayToast', { text, ...settings });
const execute = (expression: string) => piece('ExecuteExpression', { expression });

// The toast with order 2 is listed before the modal with order 1, so the outcome depends on
// queueOrder and not on position. Group a waits while the modal is open; group b has nothing to
// wait for.
test('a modal holds back its own queue group only', async ({ page }) => {
  await open(page, 'web', [
    pageOf('home', [
      button(
        'Run',
        toast('After', { queueGroup: 'a', queueOrder: 2 }),
        piece('OpenModal', { route: 'modal', queueGroup: 'a', queueOrder: 1 }),
        toast('Meanwhile', { queueGroup: 'b' }),
      ),
    ]),
    pageOf('modal', [button('Close', piece('CloseModal'))]),
  ]);
  await page.getByText('Run').click();
  await expect(page.getByRole('dialog').getByText('Close')).toBeVisible();
  await expect(page.getByRole('status')).toHaveText('Meanwhile');

  await page.getByText('Close').click();
  await expect(page.getByRole('dialog')).toBeHidden();
  await expect(page.getByRole('status')).toHaveText('After');
});

for (const build of ['web', 'phone'] as const) {
  test(`the way back first closes all that is open, ${build}`, async ({ page }) => {
    // The same link stands on the list and in the second modal, so a locator must say which of the
    // two it means.
    const back = button('Back', piece('Link', { type: 'HistoryPage' }));
    await open(page, build, [
      pageOf('home', [button('Next', piece('Link', { route: 'list' }))]),
      pageOf('list', [button('Open', piece('OpenModal', { route: 'first' })), back]),
      pageOf('first', [button('More', piece('OpenModal', { route: 'second' }))]),
      pageOf('second', [back]),
    ]);
    await page.getByText('Next').click();
    await page.getByText('Open').click();
    await page.getByText('More').click();
    await expect(page.getByRole('dialog')).toHaveCount(2);

    // A phone has a button for it.
    const goBack = (link: Locator) => (build === 'web' ? link.click() : page.goBack());
    // On the phone the locator goes unused and the browser's history is asked instead. One step
    // takes the dialogs from 2 to 0 while the address stays at the list; only the next step leads
    // home.
    await goBack(page.getByRole('dialog').getByText('Back'));
    await expect(page.getByRole('dialog')).toHaveCount(0);
    await expect(page).toHaveURL(/list$/);
    // Focus returns to the button that opened the first modal, as the More button went away with
    // its dialog.
    await expect(page.getByText('Open')).toBeFocused();
    await goBack(page.getByText('Back'));
    await expect(page).toHaveURL(/home$/);
  });
}

test("the browser's way back closes a modal, and then leaves the page", async ({ page }) => {
  await open(page, 'web', [
    pageOf('home', [
      piece('Label', { text: 'Rounds' }),
      button('Open', piece('OpenModal', { route: 'help' })),
      button('Next', piece('Link', { route: 'list' })),
    ]),
    pageOf('list', [button('Open', piece('OpenModal', { route: 'help' }))]),
    pageOf('help', [piece('Label', { text: 'Help' })]),
  ]);
  const dialog = page.getByRole('dialog');
  await page.getByText('Open').click();
  await expect(dialog).toBeVisible();
  // The modal has to use up this step, or the browser would leave home for the blank page before
  // it.
  await page.goBack();
  await expect(dialog).toHaveCount(0);
  await expect(page).toHaveURL(/home$/);

  await page.getByText('Next').click();
  await expect(page.getByRole('heading', { name: 'list' })).toBeFocused();
  await page.getByText('Open').click();
  await page.keyboard.press('Escape');
  await expect(dialog).toHaveCount(0);
  // Closing with Escape must leave no extra step in the history. Otherwise this single step would
  // end on the list instead of home.
  await page.goBack();
  await expect(page).toHaveURL(/home$/);
  await expect(page.getByRole('heading', { name: 'Rounds' })).toBeFocused();
  await expect(page).toHaveTitle(/^Rounds – /);
});

test('a link loads the page on screen again when it has to', async ({ page }) => {
  // Nothing is stored at first, so the first load gives (undefined ?? 0) + 1 = 1 and the forced
  // one 1 + 1 = 2. Had Stay loaded the page too, the last text would be visit 3.
  const count = "(transferService.readFlowData('f', 'visits') ?? 0) + 1";
  await open(
    page,
    'web',
    [
      pageOf('home', [
        piece('Label', { evalText: '`visit ${pageData.entryData?.visits}`' }),
        button('Stay', piece('Link', { route: 'home' })),
        button('Reload', piece('Link', { route: 'home', force: true })),
      ]),
    ],
    flow(
      {
        routes: ['home'],
        type: 'write',
        writeVariables: [{ type: 'evalElement', value: count, key: 'visits' }],
      },
      {
        routes: ['home'],
        type: 'read',
        readVariables: [{ type: 'storedVariable', value: 'visits', key: 'visits' }],
      },
    ),
  );
  await page.getByText('Stay').click();
  await expect(page.getByText('visit undefined')).toBeVisible();
  await page.getByText('Reload').click();
  await expect(page.getByText('visit 2')).toBeVisible();
  await expect(page).toHaveURL(/home$/);
  // One step reaches the blank page a test starts with, so neither link may add an entry to the
  // history.
  await page.goBack();
  await expect(page).toHaveURL('about:blank');
});

test('every later line of the device log names the user', async ({ page }) => {
  const metaData = [
    { name: 'user', evalValue: "'Ann'" },
    { name: 'site', evalValue: '12' },
  ];
  await open(page, 'web', [
    pageOf('home', [
      button('Next', piece('EvaluateLogMetadata', { metaData }), piece('Link', { route: 'list' })),
    ]),
    pageOf('list', []),
  ]);
  // The metadata is evaluated before the link is followed, so the line about the page change is
  // the first to carry it.
  await page.getByText('Next').click();
  await expect(page).toHaveURL(/list$/);
  const log = await page.evaluate(() => localStorage.getItem('tavlo-app-logs') ?? '');
  const lines = JSON.parse(log) as { message: string; metaData?: string }[];
  // Each pair is written as name, colon, value and a blank, which is why the text ends in a blank.
  expect(lines.at(-1)).toMatchObject({
    message: 'Change page to list',
    metaData: 'user: Ann site: 12 ',
  });
  // Lines written before the evaluation stay as they were.
  expect(lines.at(-2)).not.toHaveProperty('metaData');
});

test.describe('the back end', () => {
  /** How an expression reaches the client, and the address of the back end. */
  const client = "StaticDecoder.createClass('Link', {}).getService('queryService')";
  // This is source text for the page: the address is joined there, when the action runs.
  const visits = 'globalThis.backEnd + "/visits"';
  const signIn = execute(
    `${client}.setCredentials({ userName: rxjs.of('ann'), password: rxjs.of('hunter2') })`,
  );
  const basic = `Basic ${btoa('ann:hunter2')}`;

  // The pages are described before the address of the peers is known, so their expressions read
  // globalThis.backEnd, which is set here once the page has loaded. A reload loses it, so calls to
  // the back end have to come before one.
  async function openWithBackEnd(page: Page, build: 'web' | 'phone', home: Piece): Promise<void> {
    const headers = [{ key: 'X-Device', value: "__device__ + '!'", evaluate: true }];
    const apiHeader = piece('ApiHeader', { authenticationKey: 'X-Key', headers });
    await open(page, build, [home], { apiHeader });
    await page.evaluate(
      (backEnd) => Object.assign(globalThis, { backEnd }),
      `${project.peers}/back-end/test`,
    );
  }

  // Leaves out the OPTIONS requests a browser sends ahead of a call to another origin, so that
  // counts match the calls the page makes. Without an argument, as when polled, it looks at the
  // back end only.
  async function getRequests(path = '/back-end'): Promise<JournalEntry[]> {
    const journal = (await (await fetch(`${project.peers}/journal`)).json()) as JournalEntry[];
    return journal.filter(({ method, url }) => method !== 'OPTIONS' && url.startsWith(path));
  }

  /** The device log as it is kept. A phone sends it when it starts again. */
  async function readLog(page: Page, build: 'web' | 'phone'): Promise<string> {
    if (build === 'web') {
      return page.evaluate(() => localStorage.getItem('tavlo-app-logs') ?? '');
    }
    // The reload starts the phone build again, and the log counts as sent once exactly one request
    // for it is in the journal. The returned text holds whole entries, headers included.
    await page.reload();
    await expect.poll(() => getRequests('/log')).toHaveLength(1);
    return JSON.stringify(await getRequests('/log'));
  }

  for (const build of ['web', 'phone'] as const) {
    test(`gets a changed document with the headers of the project, ${build}`, async ({ page }) => {
      const document = "{ name: 'a', count: 3, done: true, note: null, list: [1, 2] }";
      // The number 12 becomes the last part of the address: /back-end/test/visits/12.
      const send = execute(`${client}.putMultipart(${visits} + '/', 12, ${document})`);
      await openWithBackEnd(page, build, pageOf('home', [button('Send', signIn, send)]));
      await page.getByText('Send').click();
      await expect.poll(getRequests).toMatchObject([
        {
          method: 'POST',
          url: '/back-end/test/visits/12',
          headers: {
            authorization: basic,
            'x-key': basic,
            'x-device': build === 'web' ? 'web!' : 'mobile!',
          },
          body: { name: 'a', count: '3', list: '[1,2]' },
        },
      ]);
      // The match above would let further fields pass, so the keys are compared exactly: done and
      // note are not sent, the number goes as '3' and the list as '[1,2]'.
      const [{ body }] = await getRequests();
      expect(Object.keys(body as object)).toEqual(['name', 'count', 'list']);
    });

    test(`may fail in every way, and the page goes on, ${build}`, async ({ page }) => {
      // The result of this check is looked up by its id in the condition below, so the title is
      // counted up only when the request ended in an error.
      const check = { id: 'check', type: 'evalValue', evalValue: `${client}.get(${visits})` };
      const isFailed = { type: 'resultWithIdHasResult', actionId: 'check', result: 'error' };
      const count = piece('ExecuteExpression', {
        expression: 'document.title++',
        executionConditions: [piece('ExecutionCondition', isFailed)],
      });
      // Has to come before the page loads, so that the page's timers run on the clock the test
      // controls.
      await page.clock.install();
      const ask = button('Ask', signIn, piece('CheckCondition', check), count);
      await openWithBackEnd(page, build, pageOf('home', [ask]));
      await expect(page.getByText('Ask')).toBeVisible();
      // The action counts with document.title++, which needs a number to start from.
      await page.evaluate(() => (document.title = '0'));

      const failures: Omit<Switch, 'path'>[] = [
        { status: 401 },
        { status: 500 },
        { text: '<html>private</html>' },
        { lostReply: 'half' },
        { delay: 90_000 },
      ];
      for (const [index, failure] of failures.entries()) {
        await fetch(`${project.peers}/journal/switches`, {
          method: 'PUT',
          headers: { 'content-type': 'application/json' },
          body: JSON.stringify([{ path: '/back-end', ...failure }]),
        });
        await page.getByText('Ask').click();
        // The request must have arrived before the clock is moved, or the time would pass with
        // nothing under way. The exact count also shows one request per press: after the third
        // failure there are 3.
        await expect.poll(getRequests).toHaveLength(index + 1);
        if (failure.delay) {
          // The reply is held back for 90 seconds, so the page has to give up by itself within 60
          // seconds of its own time.
          await page.clock.runFor(60_000);
        }
        await expect(page).toHaveTitle(`${index + 1}`);
      }

      const log = await readLog(page, build);
      // Five failures must leave five errors in the log, but neither the password, in plain or
      // encoded form, nor the text of a reply.
      expect(log.match(/GET ERROR/g)).toHaveLength(failures.length);
      expect(log).not.toMatch(/hunter2|private/);
      expect(log).not.toContain(basic);
    });
  }
});
