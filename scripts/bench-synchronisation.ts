// Measures how long the built web player takes to exchange many documents with a back end, beside a script
// that sends the same requests and stores the same rows in plain SQLite. Build the player first.
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium } from '@playwright/test';
import type { Page } from '@playwright/test';
import { build } from 'esbuild';
import {
  button,
  exchangeVisits,
  page as pageOf,
  piece,
  serveProject,
} from '../e2e/player/test-project.ts';
import { findBrowser } from './browser.mjs';

const ROUNDS = 5;
const PULLED = 10_000;
const CHANGED = 500;
const MOST_TIMES_PLAIN = { pull: 2, send: 1.2 };
const LONGEST_TASK = 100;

type Exchange = keyof typeof MOST_TIMES_PLAIN;
/** In milliseconds. */
type Times = Record<'player' | 'plain', number>;

/** A piece of work of one thread. The processor gave it `tdur` microseconds. */
interface TraceEvent {
  pid: number;
  tid: number;
  tdur?: number;
  args?: { name?: string };
}

/** What the page holds while it is measured. */
declare global {
  interface Window {
    plain: { run(sql: string, rows?: unknown[][]): Promise<unknown> };
  }
}

const visits = Array.from({ length: PULLED }, (_, index) => ({
  work: `Visit ${index}`,
  planned: '08:30',
  remark: `Nobody answered the bell at ${index % 24} o'clock, so the card was left there.`,
  customer: 1 + (index % 3),
  day: `2027-01-${10 + (index % 20)}`,
  checks: JSON.stringify(['Seals', 'Door']),
  serial: `${index}-A`,
}));

const change = piece('ExecuteExpression', {
  expression: `accessStoreService.database.getAllDocuments('visit').pipe(
    rxjsOperators.switchMap((visits) => rxjs.forkJoin(visits.slice(0, ${CHANGED}).map((visit) =>
      accessStoreService.database.updateDocument('visit', { ...visit, remark: 'Done' })))))`,
});
const tell = piece('DisplayToast', { text: 'Changed', queueOrder: 1 });
const home = pageOf('home', [
  button('Synchronise', exchangeVisits),
  button('Change', change, tell),
]);

/** Runs in the browser: presses the button, and answers how long the synchronisation takes. */
async function synchroniseInPlayer(): Promise<number> {
  const { log } = console;
  const start = performance.now();
  const time = await new Promise<number>((resolve) => {
    console.log = (label) => label === 'sync report' && resolve(performance.now() - start);
    [...document.querySelectorAll('button')]
      .find((each) => each.textContent.trim() === 'Synchronise')
      ?.click();
  });
  console.log = log;
  return time;
}

/** Runs in the browser. */
async function pullByHand(address: string): Promise<number> {
  const start = performance.now();
  const headers = { Authorization: `Basic ${btoa('ann:secret')}` };
  const answer = await fetch(`${address}/documents`, { headers });
  const { documents } = (await answer.json()) as { documents: object[] };
  const columns = Object.keys(documents[0]);
  await window.plain.run(`CREATE TABLE visit (xxx_id INTEGER PRIMARY KEY, ${columns.join()})`);
  await window.plain.run(
    `INSERT INTO visit (${columns.join()}) VALUES (${columns.map(() => '?').join()})`,
    documents.map((each) =>
      Object.values(each).map((value) => (value instanceof Object ? JSON.stringify(value) : value)),
    ),
  );
  return performance.now() - start;
}

/** Runs in the browser: pulls like the player, then sends other documents with the same parts, as many at a time. */
async function sendByHand({ address, count }: { address: string; count: number }): Promise<number> {
  const start = performance.now();
  const headers = { Authorization: `Basic ${btoa('ann:secret')}` };
  const answer = await fetch(`${address}/documents`, { headers });
  const { documents } = (await answer.json()) as { documents: Record<string, unknown>[] };
  const changed = documents.slice(-count);
  const sendNext = async (): Promise<void> => {
    const document = changed.pop();
    if (!document) {
      return;
    }
    const body = new FormData();
    const row = { xxx_id: 1, xxx_table: 'visit', ...document, remark: 'Done' };
    for (const [name, value] of Object.entries(row).filter(([, each]) => each !== null)) {
      body.append(name, typeof value === 'object' ? JSON.stringify(value) : String(value));
    }
    const url = `${address}/${document['api_id']}`;
    await (await fetch(url, { method: 'POST', headers, body })).json();
    await sendNext();
  };
  await Promise.all(Array.from({ length: 6 }, sendNext));
  return performance.now() - start;
}

/** Lets the page store rows without the player. */
async function openPlainSqlite(page: Page): Promise<void> {
  const { outputFiles } = await build({
    entryPoints: [fileURLToPath(new URL('plain-sqlite.worker.mjs', import.meta.url))],
    bundle: true,
    write: false,
    format: 'esm',
    logLevel: 'warning',
  });
  const engine = await readFile(
    fileURLToPath(import.meta.resolve('@sqlite.org/sqlite-wasm/sqlite3.wasm')),
  );
  await page.route('**/plain-sqlite.worker', (route) =>
    route.fulfill({ contentType: 'text/javascript', body: outputFiles[0].text }),
  );
  await page.route('**/sqlite3.wasm', (route) =>
    route.fulfill({ contentType: 'application/wasm', body: engine }),
  );
  await page.evaluate(async () => {
    const worker = new Worker('/plain-sqlite.worker', { type: 'module' });
    const answer = () => new Promise((resolve) => (worker.onmessage = resolve));
    await answer();
    window.plain = {
      run(sql, values = [[]]) {
        worker.postMessage({ sql, values });
        return answer();
      },
    };
  });
  // Requests that might be answered here would all take longer.
  await page.unrouteAll();
}

interface Device {
  page: Page;
  /** Where the documents are. */
  address: string;
}

/** Lets a new device do the work, whose back end has all documents. */
async function withDevice<Result>(work: (device: Device) => Promise<Result>): Promise<Result> {
  const project = await serveProject([home]);
  await writeFile(join(project.folder, 'documents.json'), JSON.stringify({ visit: visits }));
  // A private window, which a browser without a profile folder opens, stores several times slower.
  const profile = await mkdtemp(join(tmpdir(), 'bench-synchronisation-'));
  const browser = await chromium.launchPersistentContext(profile, {
    executablePath: findBrowser(),
    serviceWorkers: 'block',
  });
  try {
    const page = await browser.newPage();
    page.on('pageerror', (error) => console.error('In the page:', error));
    await page.goto(project.web);
    await page.getByRole('button', { name: 'Synchronise' }).waitFor();
    return await work({ page, address: `${project.peers}/back-end/maintenance01/visit` });
  } finally {
    await browser.close();
    await project.close();
    await rm(profile, { recursive: true, force: true });
  }
}

async function changeDocuments(page: Page): Promise<void> {
  await page.getByRole('button', { name: 'Change' }).click();
  await page.getByRole('status').waitFor();
}

/** Whatever slows the machine for a while slows both sides, of which each is the first in turns. */
function measureTimes(round: number): Promise<Record<Exchange, Times>> {
  return withDevice(async ({ page, address }) => {
    await openPlainSqlite(page);
    const isPlainFirst = round % 2 === 0;
    const pullPlain = () => page.evaluate(pullByHand, address);
    const sendPlain = () => page.evaluate(sendByHand, { address, count: CHANGED });

    const plainPullBefore = isPlainFirst ? await pullPlain() : undefined;
    const playerPull = await page.evaluate(synchroniseInPlayer);
    const pull = { player: playerPull, plain: plainPullBefore ?? (await pullPlain()) };

    const plainSendBefore = isPlainFirst ? await sendPlain() : undefined;
    // What was sent by hand is news for the player, but no part of the work that is compared.
    await page.evaluate(synchroniseInPlayer);
    await changeDocuments(page);
    const playerSend = await page.evaluate(synchroniseInPlayer);
    const send = { player: playerSend, plain: plainSendBefore ?? (await sendPlain()) };
    return { pull, send };
  });
}

/** Answers the longest time that a synchronisation keeps the page from its user, in milliseconds. */
async function findLongestTask(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const events: TraceEvent[] = [];
  session.on('Tracing.dataCollected', ({ value }) =>
    events.push(...(value as object[] as TraceEvent[])),
  );
  await session.send('Tracing.start', {
    traceConfig: { includedCategories: ['toplevel'], excludedCategories: ['*'] },
  });
  await page.evaluate(synchroniseInPlayer);
  const isComplete = new Promise((resolve) => session.once('Tracing.tracingComplete', resolve));
  await session.send('Tracing.end');
  await isComplete;
  await session.detach();
  const threads = events.filter(({ args }) => args?.name === 'CrRendererMain');
  const tasks = events.filter(({ pid, tid }) =>
    threads.some((thread) => thread.pid === pid && thread.tid === tid),
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}

function measureLongestTask(): Promise<number> {
  return withDevice(async ({ page }) => {
    const whilePulling = await findLongestTask(page);
    await changeDocuments(page);
    return Math.max(whilePulling, await findLongestTask(page));
  });
}

function median(values: number[]): number {
  return values.toSorted((one, other) => one - other)[Math.floor(values.length / 2)];
}

const rounds: Record<Exchange, Times>[] = [];
for (let round = 0; round < ROUNDS; round++) {
  rounds.push(await measureTimes(round));
}
for (const [exchange, name] of [
  ['pull', `${PULLED} documents pulled`],
  ['send', `${CHANGED} of them changed and sent`],
] as const) {
  const player = median(rounds.map((times) => times[exchange].player));
  const plain = median(rounds.map((times) => times[exchange].plain));
  const ratio = median(rounds.map((times) => times[exchange].player / times[exchange].plain));
  console.log(
    `${name}: ${ratio.toFixed(2)} times plain (${player.toFixed(0)} to ${plain.toFixed(0)} ms)`,
  );
  if (ratio > MOST_TIMES_PLAIN[exchange]) {
    console.error(`Too slow: at most ${MOST_TIMES_PLAIN[exchange]} times plain.`);
    process.exitCode = 1;
  }
}
const longestTask = await measureLongestTask();
console.log(`longest task of the page: ${longestTask.toFixed(0)} ms`);
if (longestTask > LONGEST_TASK) {
  console.error(`Too long: at most ${LONGEST_TASK} ms.`);
  process.exitCode = 1;
}
