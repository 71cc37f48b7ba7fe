import { chromium } from '@playwright/test';
import type { Browser, Page } from '@playwright/test';
import { mkdtemp, rm } from 'node:fs/promises';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { page as pageOf, piece, serveProject } from '../../e2e/player/test-project.ts';
import { findBrowser } from '../browser.mjs';
import { isWanted } from './is-wanted.ts';
import { createElements } from './pages.ts';
import { fillPlainPage } from './plain-page.ts';
import { reportRatio, reportTime } from './report.ts';
import { installStopwatch } from './stopwatch.ts';

/** A telephone in the country: bytes in a second, and milliseconds until an answer begins. */
const SLOW_NETWORK = { downloadThroughput: 200_000, uploadThroughput: 90_000, latency: 150 };
const COLD_START = '10 text questions, cold start';
const SAMPLE = 'the sample at 1.6 Mbit/s';
const FORM = { content: 'text questions', count: 10 } as const;

/** Opens the player in browsers that have never seen it. */
export async function measureStarts(browser: Browser, rounds: number): Promise<void> {
  if (isWanted(COLD_START)) {
    await measureForm(browser, rounds);
  }
  if (isWanted(SAMPLE)) {
    await measureSample(Math.ceil(rounds / 2));
  }
}

async function measureForm(browser: Browser, rounds: number): Promise<void> {
  // The plain page opens no database either.
  const withoutDatabase = { actionList: piece('ActionList', { actions: [] }) };
  const home = pageOf('home', createElements(FORM.content, FORM.count));
  const project = await serveProject([home], withoutDatabase);
  const plainPage = await servePlainForm();
  const times = { player: [] as number[], plain: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    const context = await browser.newContext();
    await context.addInitScript(installStopwatch);
    times.plain.push(await open(await context.newPage(), plainPage.address, 'input'));
    times.player.push(await open(await context.newPage(), project.web, 'input'));
    await context.close();
  }
  plainPage.close();
  await project.close();
  reportRatio(COLD_START, times.player, times.plain, 6.5);
}

/** By a server like the player: requests that the test answers itself would slow both. */
async function servePlainForm(): Promise<{ address: string; close(): void }> {
  const form = `(${fillPlainPage.toString()})(${JSON.stringify({ ...FORM, counts: [FORM.count] })});
    document.querySelector('button').click();`;
  const server = createServer((_, answer) =>
    answer
      .setHeader('content-type', 'text/html')
      .end(`<!doctype html><body><script>${form}</script>`),
  );
  await new Promise<void>((resolve) => server.listen(0, resolve));
  const { port } = server.address() as AddressInfo;
  const close = () => {
    server.close();
    server.closeAllConnections();
  };
  return { address: `http://localhost:${port}/`, close };
}

/** In windows of an ordinary user: private ones, as tests open them, keep databases in a slow place. */
async function measureSample(rounds: number): Promise<void> {
  const project = await serveProject();
  const times = { first: [] as number[], next: [] as number[] };
  for (let round = 0; round < rounds; round++) {
    const profile = await mkdtemp(join(tmpdir(), 'bench-'));
    const context = await chromium.launchPersistentContext(profile, {
      executablePath: findBrowser(),
    });
    await context.addInitScript(installStopwatch);
    for (const visit of ['first', 'next'] as const) {
      const page = await context.newPage();
      const session = await context.newCDPSession(page);
      await session.send('Network.enable');
      await session.send('Network.emulateNetworkConditions', { offline: false, ...SLOW_NETWORK });
      times[visit].push(await open(page, project.web, 'app-element button'));
      // What the next visit needs is fetched behind the first page.
      await page.waitForTimeout(5000);
      await page.close();
    }
    await context.close();
    await rm(profile, { recursive: true });
  }
  await project.close();
  reportTime(`${SAMPLE}, first visit`, times.first, 4000);
  reportTime(`${SAMPLE}, next visit`, times.next, 600);
}

/** From the call of the address until such an element stands painted. */
async function open(page: Page, address: string, selector: string): Promise<number> {
  await page.goto(address, { waitUntil: 'commit' });
  return page.evaluate((name) => window.stopwatch.arrive(name), selector);
}
