// Measures how long the built web player takes to show what a user opens for the first time, beside plain
// DOM that is written by hand. What counts is the ratio. Build the player first. Words behind the command
// choose what is measured: `npm run bench -- 50 mixed questions`.
import { chromium } from '@playwright/test';
import type { BrowserContext, Page } from '@playwright/test';
import { link, page as pageOf, serveProject } from '../e2e/player/test-project.ts';
import { FIRST_PICTURES, measureFirstPictures } from './bench/first-pictures.ts';
import { isWanted } from './bench/is-wanted.ts';
import { LINKED_DROP_DOWNS, measureLinkedDropDowns } from './bench/linked-drop-downs.ts';
import { LONG_LISTS, measureLongLists } from './bench/long-lists.ts';
import { createElements } from './bench/pages.ts';
import type { Content } from './bench/pages.ts';
import { fillPlainPage } from './bench/plain-page.ts';
import { concludeReport, getMedian, reportRatio, reportTime } from './bench/report.ts';
import { measureStarts } from './bench/starts.ts';
import { installStopwatch } from './bench/stopwatch.ts';
import type { Arrival } from './bench/stopwatch.ts';
import { findBrowser } from './browser.mjs';

const ROUNDS = 7;
const LETTERS = 'twelveletter';
/** As many are shown before the measured page, so that its kinds are loaded and have run once. */
const FEW = 12;
/** Shorter ones are not noticed, and none are told of. In milliseconds. */
const LONGEST_TASK = 50;
/** In which a page comes to rest. */
const REST = 500;

type Step = 'first screen' | 'jump to the last row' | 'one letter' | 'longest task after it';
type Times = Partial<Record<Step, number>>;

interface MeasuredPage {
  content: Content;
  count: number;
  /** How many times as long as plain DOM each step may take. */
  goals: Times;
}

const PAGES: MeasuredPage[] = [
  { content: 'text questions', count: 500, goals: { 'first screen': 2, 'one letter': 1.8 } },
  { content: 'mixed questions', count: 50, goals: { 'first screen': 2.5 } },
  { content: 'mixed questions', count: 200, goals: { 'first screen': 2 } },
  { content: 'rows', count: 1000, goals: { 'first screen': 1.5, 'jump to the last row': 1 } },
];

const ARRIVALS: Record<Content, Arrival> = {
  'text questions': { selector: 'input:enabled' },
  'mixed questions': { selector: ':is(input, select):enabled' },
  rows: { selector: 'button', text: 'Open' },
};

/** Opens the page like a user who has seen a smaller one of the same kinds. */
async function measure(page: Page, { content, count, goals }: MeasuredPage): Promise<Times> {
  const open = (shownCount: number) =>
    page.evaluate(([text, arrival]) => window.stopwatch.open(text, arrival), [
      `${shownCount} ${content}`,
      ARRIVALS[content],
    ] as const);
  await page.getByText(`${count} ${content}`).waitFor();
  await page.waitForTimeout(REST);
  await open(FEW);
  await page.waitForTimeout(REST);
  await page.getByText('Back').click();
  await page.getByText(`${count} ${content}`).waitFor();
  await page.waitForTimeout(REST);

  const times: Times = { 'first screen': await open(count) };
  if (goals['jump to the last row']) {
    const lastText = `Row ${count - 1}`;
    times['jump to the last row'] = await page.evaluate(
      (text) => window.stopwatch.jumpTo(text),
      lastText,
    );
  }
  await page.waitForTimeout(4 * REST);
  const longTasks = await page.evaluate(() => window.stopwatch.longTasks);
  times['longest task after it'] = Math.max(0, ...longTasks);
  if (goals['one letter']) {
    times['one letter'] = await typeLetters(page);
  }
  return times;
}

async function typeLetters(page: Page): Promise<number> {
  await page.locator('#field5').focus();
  await page.evaluate(() => window.stopwatch.watchLetters());
  await page.keyboard.type(LETTERS, { delay: 50 });
  await page.waitForTimeout(100);
  return getMedian(await page.evaluate(() => window.stopwatch.letterTimes));
}

async function measurePlain(context: BrowserContext, measured: MeasuredPage): Promise<Times> {
  const { content, count } = measured;
  const page = await context.newPage();
  await page.goto('about:blank');
  await page.evaluate(fillPlainPage, { content, counts: [FEW, count] });
  const times = await measure(page, measured);
  await page.close();
  // The last row came together with the first one.
  return { ...times, 'jump to the last row': times['first screen'] };
}

async function measurePlayer(
  context: BrowserContext,
  address: string,
  measured: MeasuredPage,
): Promise<Times> {
  const page = await context.newPage();
  page.on('pageerror', (error) => console.error('In the page:', error));
  await page.goto(address);
  const times = await measure(page, measured);
  await page.close();
  return times;
}

const shownPages = PAGES.flatMap(({ content, count }) =>
  [FEW, count].map((shownCount) => ({ content, count: shownCount })),
);
const routes = new Map(shownPages.map((each) => [`${each.count} ${each.content}`, each]));
const project = await serveProject([
  pageOf(
    'home',
    [...routes.keys()].map((route) => link(route, route)),
  ),
  ...[...routes].map(([route, { content, count }]) =>
    pageOf(route, [link('Back', 'home'), ...createElements(content, count)]),
  ),
]);
const browser = await chromium.launch({
  executablePath: findBrowser(),
  // A frame is painted as soon as it is asked for, not at the next sixtieth of a second.
  args: ['--disable-frame-rate-limit', '--disable-gpu-vsync'],
});
try {
  const context = await browser.newContext();
  await context.addInitScript(installStopwatch);
  for (const measured of PAGES.filter(({ content, count }) => isWanted(`${count} ${content}`))) {
    // In turns, so that whatever slows the machine slows both.
    const rounds: { plain: Times; player: Times }[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const plain = await measurePlain(context, measured);
      rounds.push({ plain, player: await measurePlayer(context, project.web, measured) });
    }
    const getTimes = (side: 'plain' | 'player', step: Step) =>
      rounds.map((times) => times[side][step] ?? NaN);
    const name = `${measured.count} ${measured.content}`;
    for (const [step, goal] of Object.entries(measured.goals) as [Step, number][]) {
      reportRatio(`${name}, ${step}`, getTimes('player', step), getTimes('plain', step), goal);
    }
    const longestTasks = getTimes('player', 'longest task after it');
    reportTime(`${name}, longest task after the first screen`, longestTasks, LONGEST_TASK);
  }
  if (isWanted(LINKED_DROP_DOWNS)) {
    await measureLinkedDropDowns(browser, ROUNDS);
  }
  if (isWanted(LONG_LISTS)) {
    await measureLongLists(browser, Math.ceil(ROUNDS / 2));
  }
  await measureStarts(browser, ROUNDS);
  if (isWanted(FIRST_PICTURES)) {
    await measureFirstPictures(Math.ceil(ROUNDS / 2));
  }
} finally {
  await browser.close();
  await project.close();
}
concludeReport();
if (isWanted('database')) {
  // One document changed, among others, beside plain SQLite.
  await import('./bench-database.ts');
}
