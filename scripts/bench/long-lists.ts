import type { Browser, Page } from '@playwright/test';
import { link, page as pageOf, piece, serveProject } from '../../e2e/player/test-project.ts';
import { reportTime } from './report.ts';

export const LONG_LISTS = 'a list of 20000 rows';
const COUNTS = { few: 300, many: 20_000 };
/** How many times slower a phone is. */
const SLOWNESS = 4;
/** So much later the longer list may be there, in milliseconds. */
const LATER = 500;
/** 30 frames a second. */
const LONGEST_FRAME = 1000 / 30;

/** Opens a list of many rows beside one of few, and scrolls it, all as slowly as on a phone. */
export async function measureLongLists(browser: Browser, rounds: number): Promise<void> {
  const names = Object.keys(COUNTS) as (keyof typeof COUNTS)[];
  const project = await serveProject(
    [
      pageOf(
        'home',
        names.map((name) => link(name, name)),
      ),
      ...names.map((name) => pageOf(name, [link('Back', 'home'), createList(name)])),
    ],
    createDocuments(),
  );
  const page = await browser.newPage();
  await page.goto(project.web);
  await page.getByText('many').waitFor();
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: SLOWNESS });
  // The first one brings the code of lists.
  await open(page, 'few');
  const delays: number[] = [];
  const frames: number[][] = [[], []];
  for (let round = 0; round < rounds; round++) {
    const few = await open(page, 'few');
    delays.push((await open(page, 'many')) - few);
    for (const [index, place] of [0, 0.75].entries()) {
      frames[index].push(await page.evaluate(scroll, place));
    }
  }
  await page.close();
  await project.close();
  reportTime(`${LONG_LISTS}, opened later than one of ${COUNTS.few}`, delays, LATER);
  reportTime(`${LONG_LISTS}, one frame while it is scrolled`, frames[0], LONGEST_FRAME);
  reportTime(`${LONG_LISTS}, the same at row 15000`, frames[1], LONGEST_FRAME);
}

/** Opens the list, and leaves the page on it. Answers when the page can be used. */
async function open(page: Page, name: string): Promise<number> {
  const back = page.getByText('Back');
  if (await back.isVisible()) {
    await back.click();
  }
  await page.getByText(name, { exact: true }).waitFor();
  await page.waitForTimeout(500);
  const time = await page.evaluate(async (text) => {
    const start = performance.now();
    [...document.querySelectorAll('button')]
      .find((each) => each.textContent.trim() === text)
      ?.click();
    while (!document.querySelector('[role=listitem]')?.textContent.includes('Row')) {
      await new Promise(requestAnimationFrame);
    }
    await new Promise((resolve) => setTimeout(resolve));
    return performance.now() - start;
  }, name);
  await page.waitForTimeout(500);
  return time;
}

/** Runs in the browser. Answers how long a frame takes while a finger moves the page, as most of them do. */
async function scroll(place: number): Promise<number> {
  const area = document.scrollingElement!;
  area.scrollTop = place * area.scrollHeight;
  await new Promise((resolve) => setTimeout(resolve, 1000));
  const frames = 60;
  const start = performance.now();
  for (let frame = 0; frame < frames; frame++) {
    area.scrollTop += 40;
    await new Promise(requestAnimationFrame);
  }
  return (performance.now() - start) / frames;
}

function createList(database: string) {
  return piece('ListBasic', {
    database,
    tapAction: piece('PressAction', { type: 'action', actions: [] }),
    elements: ['name', 'place'].map((field) =>
      piece('Label', { evalText: `pageData.document.${field}` }),
    ),
  });
}

function createDocuments(): object {
  const fields = ['name', 'place'].map((name) => ({ name, type: 'TEXT' }));
  const migrations = Object.keys(COUNTS).map((tableName, index) => [
    index + 1,
    { id: String(index + 1), type: 'createTable', tableName, fields },
  ]);
  const creations = Object.entries(COUNTS).map(([name, length]) =>
    piece('ExecuteExpression', {
      queueOrder: 1,
      expression: `updateStoreService.updateDocuments('${name}', Array.from({ length: ${length} },
        (_, index) => ({ name: 'Row ' + index, place: 'Place ' + index })))`,
    }),
  );
  return {
    databaseManager: piece('DatabaseManager', { migrations: Object.fromEntries(migrations) }),
    actionList: piece('ActionList', {
      actions: [piece('ManageDatabase', { username: '"worker"' }), ...creations],
    }),
  };
}
